#pragma once

#include "network/msgtemplate.hpp"

/// The test of received messages. A message is a record with its name as `id` and its payload as `msg`; what the
/// payload may hold stands in msgdefine/ and gmmsgdef.cpp.
namespace kx::messagedef {

struct Definitions {
  msgtemplate::Templates own;  // defined while this layer runs
};

/// Gives a message a template for this layer, in place of the catalogue's; without a template it has no payload.
void define(const std::string& msgName, Value msgTab = {});

/// Whether a message may be processed. It can be anything that a peer's bytes decode to. What is no message at all
/// never passes; payloads are compared with their templates only while `global::Debug` is set.
bool checkMsg(const Value& msg);
}  // namespace kx::messagedef

#pragma once

#include "network/msgtemplate.hpp"

/// Validates received messages. A message is a record with its name as `id` and its payload as `msg`. The payloads are
/// defined in msgdefine/ and gmmsgdef.cpp.
namespace kx::messagedef {

struct Definitions {
  msgtemplate::Templates own;  // defined at run time, for this layer only
};

/// Defines a message's template for this layer, which overrides the catalogue's. Without `msgTab` it has no payload.
void define(const std::string& msgName, Value msgTab = {});

/// Whether a message may be processed. `msg` is untrusted, and may be any value. Payloads are checked against their
/// templates only if `global::Debug` is set.
bool checkMsg(const Value& msg);

}  // namespace kx::messagedef

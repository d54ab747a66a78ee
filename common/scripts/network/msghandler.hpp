#pragma once

#include "base/loop.hpp"
#include "network/msgtemplate.hpp"

#include <boost/unordered/unordered_flat_map.hpp>

#include <functional>

namespace kx::msghandler {

/// Handles a message from a connection. The payload is untrusted.
using Routine = std::function<Value(Object& netConn, const Value& msg)>;

/// The message routines of a network service.
class CMsgHandler : public Class<CMsgHandler> {
 public:
  explicit CMsgHandler(std::optional<int> sid = {}, bool ignoreUnkownMsgs = false)
      : mSid(sid), mIgnoreUnkownMsgs(ignoreUnkownMsgs) {}

  void cleanupMsgRoutines() { mMsgRoutines.clear(); }

  /// Also registers the message for this service with the host's network manager, if there is one.
  void registerMsgRoutine(const std::string& msgname, Routine routine);
  void registerMsgIdRoutine(int msgId, Routine routine);

  /// Throws if a routine's message isn't defined: a client that sends such a message is disconnected.
  void requireDefinitions(const msgtemplate::Templates& defined) const;

  /// The routine of a message name or id, or null.
  const Routine* getRoutine(const Value& msgid) const;

  /// Returns the result of the message's routine, whose errors reach the caller; for an unknown message, whether those
  /// are ignored.
  Value processMessage(Object& netConn, const Value& msgid, const Value& msg) const;

 private:
  struct HashKey {
    std::size_t operator()(const Value& key) const;
  };

  void store(const Value& msgid, Routine routine);

  boost::unordered_flat_map<Value, Routine, HashKey> mMsgRoutines;
  std::optional<int> mSid;  // the network service
  bool mIgnoreUnkownMsgs;

  KX_FIELDS(CMsgHandler, mSid, mIgnoreUnkownMsgs)
};

}  // namespace kx::msghandler

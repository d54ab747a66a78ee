#pragma once

#include "base/loop.hpp"
#include "network/msgtemplate.hpp"

#include <boost/unordered/unordered_flat_map.hpp>

#include <functional>

namespace kx::msghandler {

/// Handles one message: gets the connection that it came from and its payload. The payload is whatever the peer sent.
using Routine = std::function<Value(Object& netConn, const Value& msg)>;

/// The routines of one network service, by message.
class CMsgHandler : public Class<CMsgHandler> {
 public:
  explicit CMsgHandler(std::optional<int> sid = {}, bool ignoreUnkownMsgs = false)
      : mSid(sid), mIgnoreUnkownMsgs(ignoreUnkownMsgs) {}

  void cleanupMsgRoutines() { mMsgRoutines.clear(); }

  /// Where the host has a network manager, it learns that this service handles the message.
  void registerMsgRoutine(const std::string& msgname, Routine routine);
  void registerMsgIdRoutine(int msgId, Routine routine);

  /// An error for a routine whose message isn't defined: whoever sends it loses his connection.
  void requireDefinitions(const msgtemplate::Templates& defined) const;

  /// The routine of a message name or id, or nothing.
  const Routine* getRoutine(const Value& msgid) const;

  /// The result of the message's routine. Without a routine, whether unknown messages are ignored; false for a routine
  /// that failed.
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

/*
 * Maps message names and numeric ids to routines in one table and dispatches incoming messages
 * through it. Registration fills the table, `requireDefinitions` then compares its keys with the
 * parsed templates, and `processMessage` looks up the routine and runs it.
 */
#include "network/msghandler.hpp"

#include "base/log.hpp"
#include "platform/network.hpp"

namespace kx::msghandler {

// Text and numbers are hashed by content, so a lookup needs an equal value, not the same object. A
// key of another kind hashes like the number 0.
std::size_t CMsgHandler::HashKey::operator()(const Value& key) const {
  return key.text() ? std::hash<std::string>()(*key.text()) : std::hash<double>()(key.number() ? *key.number() : 0);
}

// The first routine for a key stays: `try_emplace` doesn't replace it, and a duplicate or an empty
// routine is only logged.
void CMsgHandler::store(const Value& msgid, Routine routine) {
  if (!routine)
    log::error("注册%s消息时传入的%s不是函数！", textOf(msgid), "nil");
  else if (!mMsgRoutines.try_emplace(msgid, std::move(routine)).second)
    log::error("重复注册消息处理函数：%s", textOf(msgid));
}

void CMsgHandler::registerMsgRoutine(const std::string& msgname, Routine routine) {
  store(msgname, std::move(routine));
  platform::NetworkManager* manager = Layer::current().services().networkManager;
  // Without a service id, or with -1, the routine is stored but the host isn't told.
  if (manager != nullptr && mSid && *mSid != -1) manager->addMessage(*mSid, msgname);
}

void CMsgHandler::registerMsgIdRoutine(int msgId, Routine routine) { store(msgId, std::move(routine)); }

void CMsgHandler::requireDefinitions(const msgtemplate::Templates& defined) const {
  for (const auto& [message, routine] : mMsgRoutines)
    if (const std::string name = textOf(message); !defined.contains(name))
      throw Error("the message " + name + " has a routine but no definition: add it to the message definitions");
}

// The pointer leads into a flat map, which moves its elements when it grows, so it may not outlive
// a registration or a cleanup.
const Routine* CMsgHandler::getRoutine(const Value& msgid) const {
  const auto found = mMsgRoutines.find(msgid);
  return found == mMsgRoutines.end() ? nullptr : &found->second;
}

Value CMsgHandler::processMessage(Object& netConn, const Value& msgid, const Value& msg) const {
  const Routine* found = getRoutine(msgid);
  if (found == nullptr) {
    log::line(mIgnoreUnkownMsgs ? log::Level::Warning : log::Level::Error, "找不到消息id[%s]对应的处理函数！",
              textOf(msgid));
    return mIgnoreUnkownMsgs;
  }
  const Routine routine = *found;  // a copy, as the routine may clear the map
  return routine(netConn, msg);
}

}  // namespace kx::msghandler

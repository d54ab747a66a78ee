/*
 * Decides whether a received message has the shape that its template describes. checkMsg finds the
 * template by the message's id, and checkTable then walks the payload and the template side by
 * side, down through nested tables. The first mismatch stops the walk and is described with its
 * path for the log.
 */
#include "network/messagedef.hpp"

#include "base/layer.hpp"
#include "base/log.hpp"
#include "global/global.hpp"
#include "network/gmmsgdef.hpp"
#include "network/msgdefine.hpp"

namespace kx::messagedef {

void define(const std::string& msgName, Value msgTab) {
  state<Definitions>().own[msgName] = std::move(msgTab);
}

// The first match wins, so a template from define hides one of the same name in the catalogues. An
// unknown name gives an absent value, which checkMsg then compares with the payload by type.
static const Value& templateOf(const std::string& msgName) {
  static const Value kNone;
  const msgtemplate::Templates* const known[] = {&state<Definitions>().own, &msgdefine::templates(),
                                                 &gmmsgdef::templates()};
  for (const auto* templates : known)
    if (const auto found = templates->find(msgName); found != templates->end()) return found->second;
  return kNone;
}

static bool admitsAll(const Value& defTab) { return defTab.text() && *defTab.text() == "ALL"; }

static bool isSameType(const Value& a, const Value& b) {
  return std::string_view(a.typeName()) == b.typeName();
}

namespace {

/// The current position in a payload, as a linked list of keys: the path is built only if the check fails.
struct Place {
  const Place* outer;
  const Value& key;
};

}  // namespace

static std::string pathOf(const Place* place) {
  if (place == nullptr) return {};
  return (place->outer ? pathOf(place->outer) + "." : std::string()) + textOf(place->key);
}

// The loop follows the payload, not the template: a field that the payload leaves out passes,
// while one that the template lacks fails. A table in place of a plain value fails at the first
// line of the recursive call.
static bool checkTable(const Value& defTab, const Value& userTab, const Place* place, std::string& reason) {
  if (defTab.record() == nullptr || userTab.record() == nullptr) return false;
  for (const auto& [key, value] : *userTab.record()) {
    const Value* field = &defTab.record()->get(key);
    // A list's template describes its first element, which stands for the indexes it doesn't have
    // itself.
    if (field->isAbsent() && key.number()) field = &defTab.record()->get(1);
    if (admitsAll(*field)) continue;
    const Place inner{place, key};
    if (field->isAbsent()) {
      reason = formatText("Have no key[%s] in [%s]", textOf(key), pathOf(place));
      return false;
    }
    if (value.record()) {
      if (!checkTable(*field, value, &inner, reason)) return false;
    } else if (!isSameType(*field, value)) {
      reason = formatText("Type of [%s] is not consistent.", pathOf(&inner));
      return false;
    }
  }
  return true;
}

bool checkMsg(const Value& msg) {
  const std::string* id = msg.record() ? msg.record()->get("id").text() : nullptr;
  if (id == nullptr) return false;
  // Without Debug only the id has been checked by now, so handlers can't rely on the payload's
  // fields or types.
  if (!global::Debug) return true;
  const Value& wanted = templateOf(*id);
  const Value& payload = msg.record()->get("msg");
  if (admitsAll(wanted)) return true;
  if (wanted.record() == nullptr) return isSameType(wanted, payload);
  std::string reason;
  if (checkTable(wanted, payload, nullptr, reason)) return true;
  log::warn("Check msg[%s]: %s", *id, reason);
  return false;
}

}  // namespace kx::messagedef

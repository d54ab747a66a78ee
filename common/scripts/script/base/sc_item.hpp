#pragma once

#include "base/loop.hpp"
#include "common_fun/price.hpp"
#include "global/SpecialHero.hpp"
#include "platform/player.hpp"
#include "settings/Item/params.hpp"

/// Item-use scripts. A row of `Item` names the script that its items act through and the parameters that the script
/// reads; one script serves every row that names it and keeps nothing of a use. The client's scripts offer a use and
/// ask the server for it, the server's check it against the player's real data and carry it out.
///
/// An item is named by its slot in the item bag. `choice` is what the player picked for the use: an option, a target or
/// a name, where the script wants one. It comes from a client and may be anything.
namespace kx::sc_item {

struct Check {
  eopr::Result result = eopr::Ok;
  std::vector<Value> info{};  // for the result's text
  // For the client:
  int count = 1;           // how many units can be used at once
  bool hasChoice = false;  // the player picks something first
};

/// What a use came to.
struct Used {
  eopr::Result result = eopr::Ok;
  std::vector<Value> info{};        // for the result's text
  common_fun::PriceBlock price{};  // what the item gave
  std::vector<global::SpecialHeroChance> heroes{};  // whom it summoned
};

/// A whole number that the other side sent; 0 for anything else.
int numberOf(const Value& sent);

/// The extra arguments of a request.
Value argsOf(const Value& choice);

class CScItem : public Class<CScItem> {
 public:
  /// The parameters by name, from position 1 on.
  explicit CScItem(std::span<const char* const> params = {});

  /// The text of an item's parameter, empty where it isn't set. Nothing, with an error line, for a name that the script
  /// doesn't know.
  std::optional<std::string_view> getParam(int typeId, std::string_view param) const;
  const std::array<std::string, 10>& getParams(int typeId) const;

  // The client's side

  virtual Check isCanUse(int /*idx*/, const Value& /*choice*/ = {}) const { return {}; }
  virtual void sendUseItem(int idx, int count, const Value& choice = {}) const;
  /// Shows the server's answer. `info` is the list of the values for its text.
  void onResult(int ret, const Value& info = {}) const;

  // The server's side

  virtual Check isCanUse(int /*idx*/, const platform::Player&, const Value& /*choice*/ = {}) const { return {}; }
  /// Uses one unit, after `isCanUse` has said `Ok`.
  virtual Used useItem(platform::Player&, int /*idx*/, const Value& /*choice*/ = {}) const { return {}; }

 protected:
  static void send(std::initializer_list<Record::Field> request);

  std::map<std::string, int, std::less<>> mParams;
  KX_FIELDS(CScItem, mParams)
};

/// The base of a script that is told something.
template <class Params, class Base = CScItem>
class With : public Base {
 protected:
  With() : Base(settings::namesOf<Params>()) {}

  /// What an item's row tells it; nothing where a parameter is missing.
  std::optional<Params> paramsOf(int typeId) const { return settings::paramsOf<Params>(this->getParams(typeId)); }
};

}  // namespace kx::sc_item

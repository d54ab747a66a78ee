#pragma once

#include "base/loop.hpp"
#include "common_fun/price.hpp"
#include "global/SpecialHero.hpp"
#include "platform/player.hpp"
#include "settings/Item/params.hpp"

/// Item-use scripts. A row of `Item` names its script and the script's parameters. A script is stateless and serves all
/// rows that name it. Client scripts offer a use and request it from the server; server scripts check the request
/// against the player's real data and carry it out.
///
/// An item is identified by its slot in the item bag. `choice` is what the player chose for the use, if the script
/// needs it: an option, a target or a name. It comes from a client, so it is untrusted.
namespace kx::sc_item {

struct Check {
  eopr::Result result = eopr::Ok;
  std::vector<Value> info{};  // arguments of the result's text
  // For the client:
  int count = 1;           // units that can be used at once
  bool hasChoice = false;  // the player must choose something first
};

/// The result of a use.
struct Used {
  eopr::Result result = eopr::Ok;
  std::vector<Value> info{};                        // arguments of the result's text
  common_fun::PriceBlock price{};                   // the rewards
  std::vector<global::SpecialHeroChance> heroes{};  // the summoned heroes
};

/// Converts a received value to a whole number; 0 if it isn't one.
int numberOf(const Value& sent);

/// The extra arguments of a request, as a list.
Value argsOf(const Value& choice);

class CScItem : public Class<CScItem> {
 public:
  /// `params` are the names of the parameters, from position 1 on.
  explicit CScItem(std::span<const char* const> params = {});

  /// The text of an item's parameter, empty if it isn't set. Nothing for an unknown name, which is logged as an error.
  std::optional<std::string_view> getParam(int typeId, std::string_view param) const;
  const std::array<std::string, 10>& getParams(int typeId) const;

  // Client side

  virtual Check isCanUse(int /*idx*/, const Value& /*choice*/ = {}) const { return {}; }
  virtual void sendUseItem(int idx, int count, const Value& choice = {}) const;
  /// Shows the server's result. `info` is the list of arguments of its text.
  void onResult(int ret, const Value& info = {}) const;

  // Server side

  virtual Check isCanUse(int /*idx*/, const platform::Player&, const Value& /*choice*/ = {}) const { return {}; }
  /// Uses one unit. Must be called only after `isCanUse` has returned `Ok`.
  virtual Used useItem(platform::Player&, int /*idx*/, const Value& /*choice*/ = {}) const { return {}; }

 protected:
  static void send(std::initializer_list<Record::Field> request);

  std::map<std::string, int, std::less<>> mParams;
  KX_FIELDS(CScItem, mParams)
};

/// The base of scripts with parameters.
template <class Params, class Base = CScItem>
class With : public Base {
 protected:
  With() : Base(settings::namesOf<Params>()) {}

  /// The parameters from an item's row; nothing if a required one is missing.
  std::optional<Params> paramsOf(int typeId) const { return settings::paramsOf<Params>(this->getParams(typeId)); }
};

}  // namespace kx::sc_item

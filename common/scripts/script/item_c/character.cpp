/*
 * Decides on the client whether a card, needle, name or title can be used, and sends the request
 * in the form each needs. Hero and title checks read the "player_infor" data, while the needle
 * only reports that a choice is needed and the name goes to the shared name rule. Where the player
 * chooses something, the request carries that choice beside the slot index, and no count.
 */
#include "base/data_mgr.hpp"
#include "global/HeroSet.hpp"
#include "script/base/numbered.hpp"
#include "script/item/row.hpp"
#include "script/item_c/held_item.hpp"

/// Items that change the character, or summon heroes.
namespace kx::item_c::character {

/// The counters of the player's titles. The server may send others too, which no title uses.
static common_fun::TitleRecord titleRecord() {
  const Record* titleInfo = data_mgr::get("player_infor")->get("titleInfo").record();
  const Value counters = titleInfo == nullptr ? Value() : titleInfo->get("record");
  common_fun::TitleRecord made;
  // Without counters the record stays empty.
  if (!counters.isAbsent())
    for (const auto& [counter, progress] : fromValue<std::map<int, double>>(counters))
      made[egame::TitleType(counter)] = progress;
  return made;
}

/// Summons heroes.
class CScItem007 : public Numbered<CScItem007, With<settings::HeroParams, HeldItem>> {
 protected:
  Check check(const Player::Item& card) const override {
    const Record* heroes = data_mgr::get("player_infor")->get("heroInfo").record();
    // If there is no hero data, the limit isn't tested here and the use goes ahead to the server.
    // The test looks only at heroes already owned, not at how many the card will add.
    if (heroes != nullptr && heroes->count() >= global::HeroSet::MaxNum) return {eopr::HeroMaxNum};
    return {.count = card.count};
  }
};

/// A needle. The player chooses the acupoint.
class CScItem009 : public Numbered<CScItem009, With<settings::NeedleParams>> {
 public:
  using CScItem::isCanUse;
  Check isCanUse(int, const Value&) const override { return {.hasChoice = true}; }
  // The acupoint travels under its own key, "desIdx", not inside "args" as the choices of the
  // other items do.
  void sendUseItem(int idx, int, const Value& acuId) const override { send({{"index", idx}, {"desIdx", acuId}}); }
};

/// A new name.
class CScItem010 : public Numbered<CScItem010, CScItem> {
 public:
  using CScItem::isCanUse;
  Check isCanUse(int, const Value& name) const override { return item::checkNewName(name, false); }
  void sendUseItem(int idx, int, const Value& name) const override {
    send({{"index", idx}, {"args", sc_item::argsOf(name)}});
  }
};

/// A title.
class CScItem011 : public Numbered<CScItem011, With<settings::TitleParams, HeldItem>> {
 public:
  void sendUseItem(int idx, int, const Value& choice) const override {
    send({{"index", idx}, {"args", sc_item::argsOf(choice)}});
  }

 protected:
  Check check(const Player::Item& item) const override {
    if (item::hasTitle(paramsOf(item.typeId).value(), titleRecord())) return {eopr::TitleHas};
    return {};
  }
};

}  // namespace kx::item_c::character

#include "base/data_mgr.hpp"
#include "global/HeroSet.hpp"
#include "script/files.hpp"
#include "script/item/row.hpp"
#include "script/item_c/held_item.hpp"

/// Items that change who the player is and whom he knows.
namespace kx::item_c {

/// The counters of the player's titles.
static common_fun::TitleRecord titleRecord() {
  const Record* titleInfo = data_mgr::get("player_infor")->get("titleInfo").record();
  const Value counters = titleInfo == nullptr ? Value() : titleInfo->get("record");
  return counters.isAbsent() ? common_fun::TitleRecord() : fromValue<common_fun::TitleRecord>(counters);
}

/// Summons heroes.
class CScItem007 : public HeldItem {
 public:
  CScItem007() : HeldItem(item::kHeroParams) {}

 protected:
  Check check(const Player::Item& card) const override {
    const Record* heroes = data_mgr::get("player_infor")->get("heroInfo").record();
    if (heroes != nullptr && heroes->count() >= global::HeroSet::MaxNum) return {eopr::HeroMaxNum};
    return {.count = card.count};
  }
};

/// A needle. The player chooses the acupoint.
class CScItem009 : public CScItem {
 public:
  CScItem009() : CScItem(item::kNeedleParams) {}

  using CScItem::isCanUse;
  Check isCanUse(int, const Value&) const override { return {.hasChoice = true}; }
  void sendUseItem(int idx, int, const Value& acuId) const override { send({{"index", idx}, {"desIdx", acuId}}); }
};

/// A new name.
class CScItem010 : public CScItem {
 public:
  using CScItem::isCanUse;
  Check isCanUse(int, const Value& name) const override { return item::checkNewName(name, false); }
  void sendUseItem(int idx, int, const Value& name) const override {
    send({{"index", idx}, {"args", sc_item::argsOf(name)}});
  }
};

/// A title.
class CScItem011 : public HeldItem {
 public:
  CScItem011() : HeldItem(item::kTitleParams) {}

  void sendUseItem(int idx, int, const Value& choice) const override {
    send({{"index", idx}, {"args", sc_item::argsOf(choice)}});
  }

 protected:
  Check check(const Player::Item& item) const override {
    if (item::hasTitle(*this, item.typeId, titleRecord())) return {eopr::TitleHas};
    return {};
  }
};

ObjectRef character(int id) {
  switch (id) {
    case 7: return std::make_shared<CScItem007>();
    case 9: return std::make_shared<CScItem009>();
    case 10: return std::make_shared<CScItem010>();
    case 11: return std::make_shared<CScItem011>();
    default: return nullptr;
  }
}

}  // namespace kx::item_c

#include "host/server/items.hpp"

#include "base/log.hpp"
#include "global/GameSet.hpp"
#include "host/player/equipment.hpp"
#include "host/player/results.hpp"
#include "host/server/kongfu.hpp"
#include "host/server/routines.hpp"
#include "script/base/sc_item.hpp"
#include "script/script_mgr.hpp"
#include "settings/Item/Item.hpp"

namespace kx::host {

using global::GameSet;
using sc_item::CScItem;
using sc_item::Used;

static script_mgr::Script<CScItem> scriptOf(int typeId) {
  const settings::ItemRow* row = settings::Item.find(typeId);
  if (row == nullptr || !row->scriptId) return {};
  return script_mgr::getItemSc(*row->scriptId);
}

/// What has no script is worn or read.
static Outcome useWithoutScript(Player& player, int slot) {
  const settings::ItemRow* row = settings::Item.find(player.getItem(egame::BagType::Item, slot)->typeId);
  if (row != nullptr && row->kongfuId) return readBook(player, slot);
  if (row != nullptr && row->equipPoint) return wear(player, slot);
  return {results::ItemNoUse};
}

static Value choiceOf(const UseItem& request) {
  if (request.desIdx) return *request.desIdx;
  return request.args.record() == nullptr ? Value() : request.args.record()->get(1);
}

/// Uses one unit: all of it happens, or nothing.
static Used useOne(Player& player, const CScItem& script, int slot, const Value& choice) try {
  const sc_item::Check check = script.isCanUse(slot, player, choice);
  if (check.result != eopr::Ok) return {check.result, check.info};
  Used used;
  player.change([&](Player& changed) {
    used = script.useItem(changed, slot, choice);
    for (const auto& hero : used.heroes) changed.addHero(hero.heroId, hero.time);
  });
  return used;
} catch (const std::exception& error) {
  log::error("player %d can't use the item in slot %d: %s", player.info().id, slot, error.what());
  return {eopr::UseItemError};
}

static RecordRef refusal(const eopr::Result& result, const std::vector<Value>& info = {}) {
  return record({{"result", result.toValue()}, {"info", toValue(info)}});
}

/// In this answer alone, experience has another name.
static Value priceOf(const common_fun::PriceBlock& price) {
  const Value made = toValue(price);
  made.record()->set("yueli", made.record()->get("yueliExp"));
  made.record()->set("yueliExp", {});
  return made;
}

/// Titles count the chests that were opened.
static void countChests(Player& player, int typeId, int count) {
  if (GameSet::GoldBox.contains(typeId)) player.updateTitleInfo(egame::TitleType::GoldBox, count);
  if (GameSet::SilverBox.contains(typeId)) player.updateTitleInfo(egame::TitleType::SilverBox, count);
  if (GameSet::CuprumBox.contains(typeId)) player.updateTitleInfo(egame::TitleType::CuprumBox, count);
}

RecordRef useItem(Player& player, const UseItem& request) {
  if (request.bagType == egame::BagType::Equip)
    return player.attempt([&](Player& changed) { return takeOff(changed, egame::EquipPoint(request.index)); }).toRecord();
  const auto item = player.getItem(egame::BagType::Item, request.index);
  if (!item) return refusal(eopr::UseItemLess);
  if (request.count < 1 || request.count > item->count) return refusal(eopr::UseItemNumLess);
  const auto script = scriptOf(item->typeId);
  if (!script)
    return player.attempt([&](Player& changed) { return useWithoutScript(changed, request.index); }).toRecord();

  Used used;
  common_fun::PriceBlock price;
  const RecordRef heroes = record();
  int count = 0;
  while (count < request.count) {
    used = useOne(player, *script, request.index, choiceOf(request));
    if (used.result != eopr::Ok) break;
    ++count;
    price.add(used.price);
    for (const auto& hero : used.heroes) heroes->append(hero.heroId);
  }
  if (count == 0) return refusal(used.result, used.info);
  countChests(player, item->typeId, count);
  return record({{"result", eopr::Ok.toValue()},
                 {"bagType", code(egame::BagType::Item)},
                 {"typeId", item->typeId},
                 {"count", count},
                 {"useType", settings::Item[item->typeId].scriptId.value()},
                 {"price", priceOf(price)},
                 {"addHeroList", heroes}});
}

static void answerUseItem(Session& client, const UseItem& request) {
  client.play([&](Player& player) {
    const std::string name = player.info().name;
    const RecordRef answer = useItem(player, request);
    client.sync(player);
    client.send("SC_UseItemRet", answer);
    client.store.rename(name, player.info().name);  // last: what fails leaves him the old one
  });
}

void addItemRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("CS_UseItem", routine(&answerUseItem));
}

}  // namespace kx::host

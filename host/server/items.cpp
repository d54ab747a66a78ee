/*
 * Answers a request to use something in a player's bags. `use` takes equipment off, refuses an
 * empty slot or a bad count, and then either runs the item's script unit by unit or, without a
 * script, puts on equipment or reads a book. `useItem` runs this through `Player::attempt` and
 * turns the outcome, or an exception, into the response record. The session handler syncs the
 * player before it sends that record.
 */
#include "host/server/items.hpp"

#include "base/log.hpp"
#include "global/GameSet.hpp"
#include "host/player/equipment.hpp"
#include "host/player/results.hpp"
#include "host/server/kongfu.hpp"
#include "host/server/routines.hpp"
#include "host/server/story.hpp"
#include "script/item_s/used_item.hpp"
#include "script/script_mgr.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Scene/Monster.hpp"

namespace kx::host {

using global::GameSet;
using sc_item::CScItem;
using sc_item::Used;

// Returns nothing both for a type without a row and for a row without a script. `use` sends both
// cases to `useWithoutScript`, which is why the row is tested for null again there.
static script_mgr::Script<CScItem> scriptOf(int typeId) {
  const settings::ItemRow* row = settings::Item.find(typeId);
  if (row == nullptr || !row->scriptId) return {};
  return script_mgr::getItemSc(*row->scriptId);
}

/// Items without a script are equipment, which is put on, or books, which are read.
static Outcome useWithoutScript(Player& player, int slot) {
  const settings::ItemRow* row = settings::Item.find(player.getItem(egame::BagType::Item, slot)->typeId);
  if (row != nullptr && row->kongfuId) return readBook(player, slot);
  // Items whose point is `Forge` can't be worn, so they fall through to the refusal like any item
  // without a use.
  if (row != nullptr && row->equipPoint && row->equipPoint != egame::EquipPoint::Forge) return wear(player, slot);
  return {results::ItemNoUse};
}

// `desIdx` wins whenever it was sent, even as 0, since the optional is tested and not its number.
// Otherwise the choice is entry 1 of `args`, and it's an empty value if `args` isn't a record.
static Value choiceOf(const UseItem& request) {
  if (request.desIdx) return *request.desIdx;
  return request.args.record() == nullptr ? Value() : request.args.record()->get(1);
}

/// Refuses a hero card if the bag has no room for what its heroes can bring, even if only some of them come.
static Outcome checkHeroes(const Player& player, int typeId) {
  const settings::ItemRow& item = settings::Item[typeId];
  // `scriptId` can be read without a test, as this is only reached for an item whose script was
  // found.
  if (item.scriptId->id != GameSet::ItemScriptIdAddHero) return {};
  const auto params = settings::paramsOf<settings::HeroParams>(item.params).value();
  const global::HeroCard& card = global::SpecialHero::list[params.HeroType];
  std::vector<int> packages;
  // Counts the worst case: a card that lists 3 heroes with a `maxCount` of 2 needs room for 6
  // packages.
  for (const auto& hero : card.heroList)
    packages.insert(packages.end(), card.maxCount, settings::heroOf(hero.heroId).priceId);
  return checkSpace(player, packages);
}

// Handles a single unit. The script's own check comes first, so its reason is the one reported if
// both would refuse. Either refusal returns before the script's `useItem` is called.
static Used useOne(Player& player, const CScItem& script, int slot, const Value& choice) {
  const sc_item::Check check = script.isCanUse(slot, player, choice);
  if (check.result != eopr::Ok) return {check.result, check.info};
  const Outcome refusal = checkHeroes(player, player.getItem(egame::BagType::Item, slot)->typeId);
  return refusal.isOk() ? script.useItem(player, slot, choice) : Used{refusal.result, refusal.info};
}

/// This response calls experience `yueli`, all others `yueliExp`.
static Value priceOf(const common_fun::PriceBlock& price) {
  const Value made = toValue(price);
  // Copy first, then empty the old field: in the other order the amount would be lost.
  made.record()->set("yueli", made.record()->get("yueliExp"));
  made.record()->set("yueliExp", {});
  return made;
}

// Expects the number of units really used, not the number requested. The three sets are tested
// independently, and a type in none of them changes nothing.
static void countChests(Player& player, int typeId, int count) {
  if (GameSet::GoldBox.contains(typeId)) player.updateTitleInfo(egame::TitleType::GoldBox, count);
  if (GameSet::SilverBox.contains(typeId)) player.updateTitleInfo(egame::TitleType::SilverBox, count);
  if (GameSet::CuprumBox.contains(typeId)) player.updateTitleInfo(egame::TitleType::CuprumBox, count);
}

/// Uses one unit after another until one is refused. The outcome is a refusal only if that was the first.
static Outcome useUnits(Player& player, const CScItem& script, const UseItem& request, int typeId) {
  common_fun::PriceBlock price;
  const RecordRef heroes = record();
  int count = 0;
  const Value choice = choiceOf(request);
  // Renaming again would only waste items, and an acupoint holds one needle.
  const bool isOnce = choice.text() != nullptr || settings::Item[typeId].class_ == egame::ItemType::Plaster;
  // `use` has made sure that `count` is at least 1, so the loop runs at least once.
  const int max = isOnce ? 1 : std::min(request.count, kMaxUnits);
  for (; count < max; ++count) {
    // Each unit is checked anew, because the units before it may have changed what the check
    // depends on, such as the room in the bag.
    const Used used = useOne(player, script, request.index, choice);
    // If 5 units are requested and the third is refused, the loop breaks with `count` at 2, and
    // the response reports success with the rewards of those 2.
    if (used.result != eopr::Ok && count == 0) return {used.result, used.info};
    if (used.result != eopr::Ok) break;
    price.add(used.price);
    // The package that a hero brings is added to the same sum as the item's own reward, so the
    // response shows both as one price.
    for (const auto& hero : used.heroes) {
      player.addHero(hero.heroId, hero.time);
      heroes->append(hero.heroId.id);
      price.add(payPackage(player, settings::heroOf(hero.heroId).priceId, item_s::kUseItemGet));
    }
  }
  countChests(player, typeId, count);
  return Outcome::rolled({{"bagType", code(egame::BagType::Item)},
                          {"typeId", typeId},
                          {"count", count},
                          {"useType", settings::Item[typeId].scriptId->id},
                          {"price", priceOf(price)},
                          {"addHeroList", heroes}});
}

static Outcome use(Player& player, const UseItem& request) {
  // This has to come before the lookup: for equipment, `index` is the point on the body and not a
  // bag slot with a count.
  if (request.bagType == egame::BagType::Equip) return takeOff(player, egame::EquipPoint(request.index));
  const auto item = player.getItem(request.bagType, request.index);
  if (!item) return {eopr::UseItemLess};
  if (request.count < 1 || request.count > item->count) return {eopr::UseItemNumLess};
  const auto script = scriptOf(item->typeId);
  return script ? useUnits(player, *script, request, item->typeId) : useWithoutScript(player, request.index);
}

// The handler covers the whole function, so an exception from a script or a table lookup still
// gives the client an answer. The item is looked up again for the log, with 0 as its type if the
// slot is empty.
RecordRef useItem(Player& player, const UseItem& request) try {
  return player.attempt([&](Player& changed) { return use(changed, request); }).toRecord();
} catch (const std::exception& error) {
  const auto item = player.getItem(request.bagType, request.index);
  const int typeId = item ? item->typeId : 0;
  log::error(log::About(std::to_string(typeId)), "player %d can't use item %d: %s", player.info().id, typeId,
             error.what());
  return Outcome{eopr::UseItemError}.toRecord();
}

static void answerUseItem(Session& client, const UseItem& request) {
  client.play([&](Player& player) {
    // A copy, because using the item can change the player's name, and the store needs the old one
    // as well.
    const std::string name = player.info().name;
    const RecordRef answer = useItem(player, request);
    client.sync(player);
    client.send("SC_UseItemRet", answer);
    client.store.rename(name, player.info().name);  // last, because the store isn't rolled back if something throws
  });
}

void addItemRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("CS_UseItem", routine(&answerUseItem));
}

}  // namespace kx::host

/*
 * Turns the rows of reward packages into complete ones and generates further packages from idle
 * meetings and normal first clears. The from() functions parse JSON into weighted entries and
 * their total; complete() then checks a single row and fills its open entries and maxima. finish()
 * works on the whole table: it names packages, merges each generated package into the written row
 * with its id or appends it, and checks the pools last, so that generated values count too.
 */
#include "settings/Scene/Price.hpp"

#include "global/BagCount.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Item/params.hpp"
#include "settings/Scene/IdlePay.hpp"
#include "settings/Story/numbering.hpp"
#include "settings/row_reader.hpp"

#include <fmt/core.h>

namespace kx::settings {

namespace {

/// One id, or a list of them.
struct Ids {
  std::vector<Id<"Item">> list;

  static Ids from(const Json& json) {
    Ids ids;
    // A single id becomes a list of one, so that PriceItems::from() has only one form to handle.
    isList(json) ? read(json, ids.list) : read(json, ids.list.emplace_back());
    return ids;
  }
};

struct ItemsAlike {
  Ids id;
  int own = 0;
  Positive count = 1;
  Positive rate;
};
BOOST_DESCRIBE_STRUCT(ItemsAlike, (), (id, own, count, rate))

}  // namespace

PriceItems PriceItems::from(const Json& json) {
  std::vector<ItemsAlike> groups;
  read(json, groups);
  PriceItems pool;
  for (auto& [ids, own, count, rate] : groups) {
    // Adds `own` entries with id 0, which fillOpenEntries() replaces later. A negative number adds
    // none; cast directly, it would become a huge size.
    ids.list.resize(ids.list.size() + static_cast<std::size_t>(std::max(own, 0)));
    if (ids.list.empty()) convert::wrongValue("id or own is missing");
    for (const int id : ids.list) {
      pool.rateInfo.push_back({id, count, rate});
      // The weight counts once per item, not per group: two ids with rate 100 add 200.
      pool.allRate += rate;
    }
  }
  return pool;
}

PriceDraws PriceDraws::from(const Json& json) {
  auto [sum, weights] = readWeights(json, 1, global::BagCount::InitBagCount);
  return {sum, std::move(weights)};
}

static void closeRange(const char* name, std::optional<int> low, std::optional<int>& high) {
  // A minimum alone gives a fixed amount: 50 becomes 50 to 50. A maximum alone is an error, and
  // with neither the currency stays absent.
  if (!high) high = low;
  if (high && (!low || *low > *high))
    convert::wrongValue(std::string(name) + ": the maximum is below the minimum, or the minimum is missing");
}

/// Sets the items of the pool entries without an id.
static void fillOpenEntries(std::vector<PriceItem>& pool, std::span<const Id<"Item">> items) {
  // The counts must match before the loop, which advances through the items without testing for
  // their end.
  if (std::ranges::count_if(pool, [](const PriceItem& entry) { return entry.id == 0; }) != std::ssize(items))
    convert::wrongValue("own must list as many items as the pool has entries without an id");
  auto next = items.begin();
  for (PriceItem& entry : pool)
    if (entry.id == 0) entry.id = *next++;
}

void PriceRow::complete() {
  // Emptying `own` lets complete() run again on the same row: by then no entry is open and no item
  // is listed, so the counts still match.
  fillOpenEntries(itemInfo.rateInfo, std::exchange(own, {}));
  closeRange("money", money, maxMoney);
  closeRange("point", point, maxPoint);
  closeRange("yueliExp", yueliExp, maxYueliExp);
  closeRange("rmb", rmb, maxRmb);
  // The map is ordered, so rbegin() has the largest number of draws. The total weight is tested
  // first because rbegin() needs an entry.
  const bool givesOneOrBoth = itemRate == 1000 && !isCopy && itemInfo.rateInfo.size() == 2 && numRate.allRate > 0 &&
                              numRate.rateInfo.rbegin()->first <= 2;
  if (pseudoRandom && !givesOneOrBoth)
    convert::wrongValue("pseudoRandom needs itemRate 1000, two items in the pool, one or two draws, and no isCopy");
}

/// Names packages after the items that contain them.
static void nameAfterItems(std::vector<PriceRow>& rows) {
  for (const ItemRow& item : Item) {
    const auto box = hasParams<BoxParams>(item.scriptId.value_or(0)) ? paramsOf<BoxParams>(item.params) : std::nullopt;
    if (!box || !box->PriceId) continue;
    PriceRow* package = findRow(rows, *box->PriceId);
    // A name set in the row stays, and if several items contain the package, the first of them in
    // Item names it.
    if (package != nullptr && package->name.empty()) package->name.shown = item.name;
  }
}

/// The package of a meeting in the scene at this position in its tier.
static PriceRow idlePackage(const IdlePayRow& meeting, int tier, int place) {
  // The id joins tier, place and meeting: tier 2, place 3 and meeting 14 give 2314.
  PriceRow package;
  package.id = tier * 1000 + place * 100 + meeting.id;
  package.name = Text(fmt::format("历练·{}-{}·{}", tier, place, meeting.name));
  if (meeting.money) package.money = (*meeting.money)[tier];
  package.point = meeting.point[tier];
  package.itemRate = meeting.itemRate;
  const bool isInFirstScene = tier == 1 && place == 1;  // where only victories give items
  // One draw has all the weight. Other packages of the first scene keep an empty numRate, so a row
  // that adds a pool to them must set it, or finish() throws.
  if (!isInFirstScene || meeting.id < 20) package.numRate = {1, {{1, 1}}};
  return package;
}

/// The package for the first clear of an elite level, computed from that of its normal twin.
static PriceRow eliteFirstClear(const PriceRow& normal, int level) {
  PriceRow elite;
  elite.id = firstClearOf(eliteOf(level));
  elite.name = Text(fmt::format("成长·精英首次通关·{}-{}", stageOf(level), placeInStage(level)));
  // Integer division drops the fraction: 1001 silver become 7007 / 4 = 1751. No maximum is taken
  // from the normal level.
  if (normal.money) elite.money = *normal.money * 7 / 4;
  if (normal.point) elite.point = *normal.point * 3 / 2;
  if (normal.rmb) elite.rmb = *normal.rmb * 2;
  elite.itemRate = normal.itemRate;
  elite.numRate = normal.numRate;
  return elite;
}

/// Fills in what the row of a package leaves out.
static void takeRest(PriceRow& package, const PriceRow& rest) {
  if (package.name.empty()) package.name = rest.name;
  // An amount of 0 in a row counts as set; only an absent one is replaced.
  for (const auto amount : {&PriceRow::money, &PriceRow::point, &PriceRow::rmb})
    if (!(package.*amount)) package.*amount = rest.*amount;
  if (package.itemRate == -1) package.itemRate = rest.itemRate;
  if (package.numRate.allRate == 0) package.numRate = rest.numRate;
}

/// The packages that are generated from other rows.
static std::vector<PriceRow> packagesFrom(const std::vector<PriceRow>& rows) {
  // A separate list leaves the rows unchanged while they are read and lets finish() append to them
  // while it goes through the packages.
  std::vector<PriceRow> packages;
  for (int tier = 1; tier <= 6; ++tier)
    for (int place = 1; place <= 5; ++place)
      for (const IdlePayRow& meeting : IdlePay) packages.push_back(idlePackage(meeting, tier, place));
  for (const PriceRow& row : rows)
    if (const int level = row.id - firstClearOf(0); 1 <= level && level <= kLevels)
      packages.push_back(eliteFirstClear(row, level));
  return packages;
}

void PriceRow::finish(std::vector<PriceRow>& rows) {
  nameAfterItems(rows);
  const std::size_t written = rows.size();
  for (PriceRow& package : packagesFrom(rows)) {
    // Only written rows are searched, not those appended by this loop. The span is made anew each
    // time because appending can move the rows in memory.
    PriceRow* made = findRow(std::span(rows).first(written), package.id);
    if (made == nullptr)
      made = &rows.emplace_back(std::move(package));
    else
      takeRest(*made, package);
    // takeRest() copies minima without maxima, so the ranges have to be closed after it.
    makeFrom(Price, *made, [&] { made->complete(); });
  }
  for (PriceRow& row : rows) {
    const bool hasPool = !row.itemInfo.rateInfo.empty();
    if (hasPool && row.numRate.allRate == 0)
      throw RowError(Price, row, "numRate, the number of items drawn, is missing");
    if (hasPool && row.itemRate == -1) throw RowError(Price, row, "itemRate, the chance of getting items, is missing");
    // Replaces the marker for an absent chance, which can only be left here on a row without a
    // pool.
    row.itemRate = std::max(row.itemRate, 0);
  }
}

}  // namespace kx::settings

#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// The range of a base attribute. A row can write a single number for a fixed value.
struct AttrRange {
  int min = 0;
  int max = 0;

  static AttrRange from(const Json& json);
};
BOOST_DESCRIBE_STRUCT(AttrRange, (), (min, max))

/// The weights for the number of extra attributes of new equipment.
struct AddAttrNumRate {
  int allRate = 0;
  std::map<int, int> rates;  // the weight of each number

  static AddAttrNumRate from(const Json& json);
};
BOOST_DESCRIBE_STRUCT(AddAttrNumRate, (), (allRate, rates))

/// A kung fu that must have reached a level before a book can be learned.
struct KongfuNeed {
  static constexpr std::string_view kNeeded[] = {"needId", "needLv"};

  Id<"Kongfu"> needId;
  int needLv = 0;
};
BOOST_DESCRIBE_STRUCT(KongfuNeed, (), (needId, needLv))

/// Where an item drops: the story level or the idle scene `param1`.
struct ItemOrigin {
  static constexpr std::string_view kNeeded[] = {"param1"};

  egame::propOriginType type = egame::propOriginType::Chapter;
  int param1 = 0;
  int param2 = -1;
};
BOOST_DESCRIBE_STRUCT(ItemOrigin, (), (type, param1, param2))

/// The Chinese numeral of a tier: "三" in "三阶".
constexpr std::string_view tierWord(int tier) {
  constexpr std::size_t size = 3;
  return std::string_view("一二三四五六").substr(size * (static_cast<std::size_t>(tier) - 1), size);
}

/// Anything that a player can own or be given. `class` decides which fields apply. Texts are translated, except for the
/// `name` of fragments and the `source` of fragments and props: show these with `tr`.
struct ItemRow {
  static constexpr std::string_view kSigned[] = {"maxCount", "price", "point", "needNum", "produceId"};
  static constexpr std::string_view kComputed[] = {"kongfuType", "fuseItemId", "descId",
                                                   "effectType", "comId",      "comRate"};

  int id = 0;
  std::string name;
  Text desc;
  egame::ItemType class_{};
  egame::Quality quality = egame::Quality::White;  // of a reward placeholder: the tier
  std::string icon;
  int maxCount = 0;  // per slot of the bag; 0: unlimited
  int price = 0;     // silver for selling one
  std::string source;

  // Equipment
  std::optional<egame::EquipPoint> equipPoint;
  std::optional<Tier> limitLv;
  egame::Sex sex = egame::Sex::None;  // who can wear it; None: everybody
  std::optional<egame::WeaponType> weaponType;
  std::map<egame::PlayerAttr, AttrRange> attrs;
  AddAttrNumRate addAttrNumRate;

  // Kung-fu books, most of which is computed from the kung fu. Fragments also have `point`
  std::optional<Id<"Kongfu">> kongfuId;
  std::optional<egame::KongfuAttrType> kongfuType;
  std::optional<int> point;  // kung-fu points
  std::optional<int> goldenCopiesPoint;
  std::vector<KongfuNeed> need;

  // Fragments: `needNum` of them compose one `produceId`
  std::optional<int> needNum;
  std::optional<Id<"Item">> produceId;

  // Props and needles: the script that runs on use, and its parameters by position
  std::optional<Id<"scripts.csv ITEM">> scriptId;
  std::array<std::string, 10> params;  // see `settings/Item/params.hpp`
  std::optional<Id<"Item">> fuseItemId;  // the fragment that composes into this break item

  // Needles: the description and type of their kind, and the needle of the next quality, which `ComposeNeedNum` of them
  // compose. `comRate` is the chance, per ten thousand, that a cast needle has this quality.
  std::optional<int> descId;
  std::optional<int> effectType;
  std::optional<Id<"Item">> comId;
  std::optional<int> comRate;

  std::vector<ItemOrigin> originInfo;

  void complete();
  static void finish(std::vector<ItemRow>& rows);
  RowReference followsFrom() const;
  /// Only the fields that apply to its class.
  Value toValue() const;

  void eachReference(const CheckReference& check) const;
};
BOOST_DESCRIBE_STRUCT(ItemRow, (), (id, name, desc, class_, quality, icon, maxCount, price, source, equipPoint, limitLv,
                                    sex, weaponType, attrs, addAttrNumRate, kongfuId, kongfuType, point,
                                    goldenCopiesPoint, need, needNum, produceId, scriptId, params, fuseItemId, descId,
                                    effectType, comId, comRate, originInfo))

inline constinit Table<ItemRow> Item{"Item/Item"};

/// Sets the quality of a book or a fragment, which follows from another row. Throws if its own row names another one.
void followQuality(ItemRow& item, egame::Quality quality);

/// The default picture of a prop.
std::string propIcon(int id);

}  // namespace kx::settings

#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// The range of a base attribute; a row writes one number for a fixed value.
struct AttrRange {
  int min = 0;
  int max = 0;

  static AttrRange from(const Json& json);
};
BOOST_DESCRIBE_STRUCT(AttrRange, (), (min, max))

/// How many extra attributes a newly made piece of equipment gets.
struct AddAttrNumRate {
  int allRate = 0;
  std::map<int, int> rates;  // the weight of each number

  static AddAttrNumRate from(const Json& json);
};
BOOST_DESCRIBE_STRUCT(AddAttrNumRate, (), (allRate, rates))

/// A kung fu that has to stand at a level before a book can be learned.
struct KongfuNeed {
  static constexpr std::string_view kNeeded[] = {"needId", "needLv"};

  Id<"Kongfu"> needId;
  int needLv = 0;
};
BOOST_DESCRIBE_STRUCT(KongfuNeed, (), (needId, needLv))

/// Where an item drops: on a story level, `param1`.
struct ItemOrigin {
  static constexpr std::string_view kNeeded[] = {"param1"};

  egame::propOriginType type = egame::propOriginType::Chapter;
  int param1 = 0;
  int param2 = -1;
};
BOOST_DESCRIBE_STRUCT(ItemOrigin, (), (type, param1, param2))

/// How texts count tiers: "三" in "三阶".
constexpr std::string_view tierWord(int tier) {
  constexpr std::size_t size = 3;
  return std::string_view("一二三四五六").substr(size * (static_cast<std::size_t>(tier) - 1), size);
}

/// Whatever a player can hold, use, sell, compose, resolve or be paid. `class` decides which of the fields are there.
struct ItemRow {
  static constexpr std::string_view kSigned[] = {"maxCount", "price", "point", "needNum", "produceId"};
  int id = 0;
  std::string name;
  Text desc;
  egame::ItemType class_{};
  egame::Quality quality = egame::Quality::White;  // of a reward placeholder: the tier
  std::string icon;
  int maxCount = 0;  // in one slot of the bag; 0: no bound
  int price = 0;     // silver for one when it is sold
  std::string source;

  // Equipment
  std::optional<egame::EquipPoint> equipPoint;
  std::optional<Tier> limitLv;
  egame::Sex sex = egame::Sex::None;  // who can wear it; None: everybody
  std::optional<egame::WeaponType> weaponType;
  std::map<egame::PlayerAttr, AttrRange> attrs;
  AddAttrNumRate addAttrNumRate;

  // Kung-fu books, which follow from their kung fu; `point` is a fragment's too
  std::optional<Id<"Kongfu">> kongfuId;
  std::optional<egame::KongfuAttrType> kongfuType;
  std::optional<int> point;  // kung-fu points
  std::optional<int> goldenCopiesPoint;
  std::vector<KongfuNeed> need;

  // Fragments: so many of them compose one of what they produce
  std::optional<int> needNum;
  std::optional<Id<"Item">> produceId;

  // Props and needles: the script that acts when one is used, and its parameters by position
  std::optional<Id<"scripts.csv ITEM">> scriptId;
  std::array<std::string, 10> params;  // see `settings/Item/params.hpp`
  std::optional<Id<"Item">> fuseItemId;  // the fragment that composes into this break item

  // Needles: the description of their kind, their family, and the needle of the next quality, which `ComposeNeedNum` of
  // them always compose. `comRate` says how many of 10,000 needles made of broken ones come out in this quality.
  std::optional<int> descId;
  std::optional<int> effectType;
  std::optional<Id<"Item">> comId;
  std::optional<int> comRate;

  std::vector<ItemOrigin> originInfo;

  void complete();
  static void finish(std::vector<ItemRow>& rows);
  RowName followsFrom() const;
  /// The fields that its class has.
  Value toValue() const;

  void eachName(const CheckName& check) const;
};
BOOST_DESCRIBE_STRUCT(ItemRow, (), (id, name, desc, class_, quality, icon, maxCount, price, source, equipPoint, limitLv,
                                    sex, weaponType, attrs, addAttrNumRate, kongfuId, kongfuType, point,
                                    goldenCopiesPoint, need, needNum, produceId, scriptId, params, fuseItemId, descId,
                                    effectType, comId, comRate, originInfo))

inline constinit Table<ItemRow> Item{"Item/Item"};

/// The picture of a prop that has its own.
std::string propIcon(int id);

}  // namespace kx::settings

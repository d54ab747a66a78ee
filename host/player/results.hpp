#pragma once

#include "base/convert.hpp"
#include "consts/eopr.hpp"

namespace kx::host {

/// The outcome of a player's operation.
struct [[nodiscard]] Outcome {
  using Fields = std::vector<std::pair<std::string_view, Value>>;

  eopr::Result result = eopr::Ok;
  std::vector<Value> info{};  // fills the result's text
  Fields more{};              // further fields of the response
  bool hasRolled = false;

  /// The outcome of an operation that has drawn random numbers. It can't be a refusal, or players could retry until
  /// they get the result they want. So take the payment and check the space for the largest result before the first
  /// draw.
  static Outcome rolled(Fields more) { return {.more = std::move(more), .hasRolled = true}; }

  bool isOk() const { return result == eopr::Ok; }

  RecordRef toRecord() const {
    const RecordRef answer = record({{"result", result.toValue()}});
    if (!info.empty()) answer->set("info", kx::toValue(info));
    for (const auto& [name, value] : more) answer->set(name, value);
    return answer;
  }
};

}  // namespace kx::host

/// The server's own results, in addition to those of the shared rules.
namespace kx::host::results {

inline constexpr eopr::Result Failed{"Failed"};  // a server error; nothing was changed
inline constexpr eopr::Result NotServed{"NotServed"};
inline constexpr eopr::Result LoginFail{"LoginFail"};
inline constexpr eopr::Result PlayerNone{"PlayerNone"};
inline constexpr eopr::Result PlayerHas{"PlayerHas"};
inline constexpr eopr::Result MenPaiRefuse{"MenPaiRefuse"};
inline constexpr eopr::Result ChapterNone{"ChapterNone"};
inline constexpr eopr::Result ChapterNotOpen{"ChapterNotOpen"};
inline constexpr eopr::Result ChapterTimesLess{"ChapterTimesLess"};
inline constexpr eopr::Result EnergyLess{"EnergyLess"};  // with the energy needed
inline constexpr eopr::Result ItemNoUse{"ItemNoUse"};
inline constexpr eopr::Result AcupointNotOpen{"AcupointNotOpen"};
inline constexpr eopr::Result NeedleUnfit{"NeedleUnfit"};  // with the needle and the acupoint

inline constexpr eopr::Result CostLess{"CostLess"};        // with what is missing, and how much of it is needed
inline constexpr eopr::Result YueliLvLess{"YueliLvLess"};  // with the experience level needed
inline constexpr eopr::Result TierLess{"TierLess"};        // with the tier needed

inline constexpr eopr::Result EquipNone{"EquipNone"};
inline constexpr eopr::Result EquipSex{"EquipSex"};
inline constexpr eopr::Result ForgeLvMost{"ForgeLvMost"};
inline constexpr eopr::Result InheritNone{"InheritNone"};
inline constexpr eopr::Result InheritMost{"InheritMost"};
inline constexpr eopr::Result ExtraAttrNone{"ExtraAttrNone"};
inline constexpr eopr::Result ExtraAttrMost{"ExtraAttrMost"};
inline constexpr eopr::Result ExtraAttrHas{"ExtraAttrHas"};
inline constexpr eopr::Result ExtraAttrFused{"ExtraAttrFused"};  // it holds an attribute of another piece already

inline constexpr eopr::Result ItemNoSell{"ItemNoSell"};        // with the item, as the next two
inline constexpr eopr::Result ItemNoResolve{"ItemNoResolve"};
inline constexpr eopr::Result ItemNoCompose{"ItemNoCompose"};
inline constexpr eopr::Result FragmentLess{"FragmentLess"};  // with the fragment, and how many are needed
inline constexpr eopr::Result ShopNone{"ShopNone"};
inline constexpr eopr::Result ShopLess{"ShopLess"};

inline constexpr eopr::Result DramaNone{"DramaNone"};
inline constexpr eopr::Result SweepNotPass{"SweepNotPass"};
inline constexpr eopr::Result RunsFull{"RunsFull"};  // none of today's runs is used
inline constexpr eopr::Result RunsMost{"RunsMost"};  // above the number that he can buy today
inline constexpr eopr::Result RunsVipLess{"RunsVipLess"};  // above the number that his VIP level allows on any day
inline constexpr eopr::Result TowerClosed{"TowerClosed"};
inline constexpr eopr::Result TowerBegun{"TowerBegun"};  // his last challenge isn't over

inline constexpr eopr::Result SceneNone{"SceneNone"};
inline constexpr eopr::Result GiftNone{"GiftNone"};
inline constexpr eopr::Result GiftHas{"GiftHas"};
inline constexpr eopr::Result FightLess{"FightLess"};  // with the fighting power needed
inline constexpr eopr::Result SignHas{"SignHas"};
inline constexpr eopr::Result SummonNone{"SummonNone"};
inline constexpr eopr::Result TitleNone{"TitleNone"};

inline constexpr eopr::Result KongfuNone{"KongfuNone"};
inline constexpr eopr::Result KongfuHas{"KongfuHas"};
inline constexpr eopr::Result KongfuLvLess{"KongfuLvLess"};      // with the kung fu and the level needed
inline constexpr eopr::Result KongfuLvMost{"KongfuLvMost"};      // the player's own level is the limit
inline constexpr eopr::Result KongfuLvEnd{"KongfuLvEnd"};        // its last level
inline constexpr eopr::Result KongfuUseMost{"KongfuUseMost"};    // with the maximum in use
inline constexpr eopr::Result KongfuKindMost{"KongfuKindMost"};  // with the maximum of one kind in use
inline constexpr eopr::Result MoveNone{"MoveNone"};
inline constexpr eopr::Result BreakNone{"BreakNone"};
inline constexpr eopr::Result BreakSlotFull{"BreakSlotFull"};
inline constexpr eopr::Result BreakSlotLess{"BreakSlotLess"};
inline constexpr eopr::Result RealmMost{"RealmMost"};
inline constexpr eopr::Result MenPaiStranger{"MenPaiStranger"};

inline constexpr eopr::Result MeridianHas{"MeridianHas"};
inline constexpr eopr::Result MeridianNotStart{"MeridianNotStart"};
inline constexpr eopr::Result MeridianNotPass{"MeridianNotPass"};  // with the meridian that must be opened before
inline constexpr eopr::Result AcupointHas{"AcupointHas"};
inline constexpr eopr::Result AcupointNotNext{"AcupointNotNext"};
inline constexpr eopr::Result AcupointWait{"AcupointWait"};

inline constexpr eopr::Result StudyTourNotYet{"StudyTourNotYet"};
inline constexpr eopr::Result StudyTourRefuse{"StudyTourRefuse"};
inline constexpr eopr::Result StudyTourHas{"StudyTourHas"};
inline constexpr eopr::Result StudyTourNone{"StudyTourNone"};
inline constexpr eopr::Result StudyTourLess{"StudyTourLess"};  // with the tier that a guest needs there
inline constexpr eopr::Result StudyTourOver{"StudyTourOver"};
inline constexpr eopr::Result StudyTourNoExp{"StudyTourNoExp"};
inline constexpr eopr::Result StudyTourBreak{"StudyTourBreak"};  // a break comes first
inline constexpr eopr::Result StudyTourNoBreak{"StudyTourNoBreak"};
inline constexpr eopr::Result StudyTourWait{"StudyTourWait"};

/// Each must have a row in the table `OpResult`.
inline constexpr eopr::Result kAll[] = {
    Failed, NotServed, LoginFail, PlayerNone, PlayerHas, MenPaiRefuse, ChapterNone, ChapterNotOpen, ChapterTimesLess,
    EnergyLess, ItemNoUse, AcupointNotOpen, NeedleUnfit, CostLess, YueliLvLess, TierLess, EquipNone, EquipSex,
    ForgeLvMost, InheritNone, InheritMost, ExtraAttrNone, ExtraAttrMost, ExtraAttrHas, ExtraAttrFused, ItemNoSell,
    ItemNoResolve, ItemNoCompose, FragmentLess, ShopNone, ShopLess, DramaNone, SweepNotPass, RunsFull, RunsMost,
    RunsVipLess, TowerClosed, TowerBegun, SceneNone, GiftNone, GiftHas, FightLess, SignHas, SummonNone, TitleNone,
    KongfuNone, KongfuHas, KongfuLvLess, KongfuLvMost, KongfuLvEnd, KongfuUseMost, KongfuKindMost, MoveNone, BreakNone,
    BreakSlotFull, BreakSlotLess, RealmMost, MenPaiStranger, MeridianHas, MeridianNotStart, MeridianNotPass,
    AcupointHas, AcupointNotNext, AcupointWait, StudyTourNotYet, StudyTourRefuse, StudyTourHas, StudyTourNone,
    StudyTourLess, StudyTourOver, StudyTourNoExp, StudyTourBreak, StudyTourNoBreak, StudyTourWait,
};

}  // namespace kx::host::results

#pragma once

#include "base/convert.hpp"
#include "consts/eopr.hpp"

namespace kx::host {

/// What came of a player's operation.
struct [[nodiscard]] Outcome {
  using Fields = std::vector<std::pair<std::string_view, Value>>;

  eopr::Result result = eopr::Ok;
  std::vector<Value> info{};  // fills the result's text
  Fields more{};              // further fields of the answer
  bool hasRolled = false;

  /// A roll is final, or players would ask until chance obeys. So an operation takes its payment and asks for the room
  /// that the dearest outcome takes, rolls then, and ends with this.
  static Outcome rolled(Fields more) { return {.more = std::move(more), .hasRolled = true}; }

  RecordRef toRecord() const {
    const RecordRef answer = record({{"result", result.toValue()}});
    if (!info.empty()) answer->set("info", kx::toValue(info));
    for (const auto& [name, value] : more) answer->set(name, value);
    return answer;
  }
};

}  // namespace kx::host

/// What the server answers beside the results that the shared rules give.
namespace kx::host::results {

inline constexpr eopr::Result Failed{"Failed"};  // by a fault of the server; nothing was changed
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

inline constexpr eopr::Result ItemNoSell{"ItemNoSell"};        // with the item, as the next two
inline constexpr eopr::Result ItemNoResolve{"ItemNoResolve"};
inline constexpr eopr::Result ItemNoCompose{"ItemNoCompose"};
inline constexpr eopr::Result ShopNone{"ShopNone"};
inline constexpr eopr::Result ShopLess{"ShopLess"};

inline constexpr eopr::Result DramaNone{"DramaNone"};
inline constexpr eopr::Result SweepNotPass{"SweepNotPass"};
inline constexpr eopr::Result RunsFull{"RunsFull"};  // today's runs are all there still
inline constexpr eopr::Result RunsMost{"RunsMost"};  // he may not get so many today
inline constexpr eopr::Result TowerClosed{"TowerClosed"};

inline constexpr eopr::Result SceneNone{"SceneNone"};
inline constexpr eopr::Result GiftNone{"GiftNone"};
inline constexpr eopr::Result GiftHas{"GiftHas"};
inline constexpr eopr::Result FightLess{"FightLess"};  // with the power needed
inline constexpr eopr::Result SignHas{"SignHas"};
inline constexpr eopr::Result SummonNone{"SummonNone"};
inline constexpr eopr::Result TitleNone{"TitleNone"};

inline constexpr eopr::Result KongfuNone{"KongfuNone"};
inline constexpr eopr::Result KongfuHas{"KongfuHas"};
inline constexpr eopr::Result KongfuLvLess{"KongfuLvLess"};  // with a kung fu, and the level that it needs
inline constexpr eopr::Result KongfuLvMost{"KongfuLvMost"};  // for its master's level
inline constexpr eopr::Result KongfuLvEnd{"KongfuLvEnd"};    // for anybody
inline constexpr eopr::Result KongfuUseMost{"KongfuUseMost"};    // with how many can be in use
inline constexpr eopr::Result KongfuKindMost{"KongfuKindMost"};  // with how many of a kind can
inline constexpr eopr::Result MoveNone{"MoveNone"};
inline constexpr eopr::Result BreakNone{"BreakNone"};
inline constexpr eopr::Result BreakSlotFull{"BreakSlotFull"};
inline constexpr eopr::Result BreakSlotLess{"BreakSlotLess"};
inline constexpr eopr::Result RealmMost{"RealmMost"};
inline constexpr eopr::Result MenPaiStranger{"MenPaiStranger"};

inline constexpr eopr::Result MeridianHas{"MeridianHas"};
inline constexpr eopr::Result MeridianNotStart{"MeridianNotStart"};
inline constexpr eopr::Result MeridianNotPass{"MeridianNotPass"};  // with the meridian that comes first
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
inline constexpr eopr::Result StudyTourNoBreak{"StudyTourNoBreak"};
inline constexpr eopr::Result StudyTourWait{"StudyTourWait"};

/// The table has a row for each.
inline constexpr eopr::Result kAll[] = {
    Failed, NotServed, LoginFail, PlayerNone, PlayerHas, MenPaiRefuse, ChapterNone, ChapterNotOpen, ChapterTimesLess,
    EnergyLess, ItemNoUse, AcupointNotOpen, NeedleUnfit, CostLess, YueliLvLess, TierLess, EquipNone, EquipSex,
    ForgeLvMost, InheritNone, InheritMost, ExtraAttrNone, ExtraAttrMost, ExtraAttrHas, ItemNoSell, ItemNoResolve,
    ItemNoCompose, ShopNone, ShopLess, DramaNone, SweepNotPass, RunsFull, RunsMost, TowerClosed, SceneNone, GiftNone,
    GiftHas, FightLess, SignHas, SummonNone, TitleNone, KongfuNone, KongfuHas, KongfuLvLess, KongfuLvMost,
    KongfuLvEnd, KongfuUseMost, KongfuKindMost, MoveNone, BreakNone, BreakSlotFull, BreakSlotLess, RealmMost,
    MenPaiStranger, MeridianHas, MeridianNotStart, MeridianNotPass, AcupointHas, AcupointNotNext, AcupointWait,
    StudyTourNotYet, StudyTourRefuse, StudyTourHas, StudyTourNone, StudyTourLess, StudyTourOver, StudyTourNoExp,
    StudyTourNoBreak, StudyTourWait,
};

}  // namespace kx::host::results

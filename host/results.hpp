#pragma once

#include "consts/eopr.hpp"

/// What the server answers beside the results that the shared rules give.
namespace kx::host::results {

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

}  // namespace kx::host::results

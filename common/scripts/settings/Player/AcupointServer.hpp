#pragma once

#include "settings/Player/Acupoint.hpp"

namespace kx::settings {

/// The rows of `Acupoint` by meridian, in id order; none for an unknown meridian.
struct AcupointsOfMeridian {
  std::span<const AcupointRow> operator[](int meridianId) const {
    const auto found =
        std::ranges::equal_range(Acupoint, meridianId, {}, [](const AcupointRow& row) { return row.meridianId.id; });
    return {found.begin(), found.end()};
  }
};
inline constexpr AcupointsOfMeridian AcupointServer;

}  // namespace kx::settings

#pragma once

#include "settings/Player/Acupoint.hpp"

namespace kx::settings {

/// The acupoints of a meridian, in the order in which they are opened.
struct AcupointServerRow {
  int meridianId = 0;
  std::vector<AcupointRow> acupoints;

  static void finish(std::vector<AcupointServerRow>& rows);
  Value toValue() const { return kx::toValue(acupoints); }
};
BOOST_DESCRIBE_STRUCT(AcupointServerRow, (), (meridianId, acupoints))

inline constinit Table<AcupointServerRow, &AcupointServerRow::meridianId> AcupointServer{"Player/AcupointServer"};

}  // namespace kx::settings

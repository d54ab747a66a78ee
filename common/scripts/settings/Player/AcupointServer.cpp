/*
 * Groups the acupoints by meridian; a new row starts whenever meridianId changes, so a meridian's
 * points must be adjacent in Acupoint.
 */
#include "settings/Player/AcupointServer.hpp"

namespace kx::settings {

void AcupointServerRow::finish(std::vector<AcupointServerRow>& rows) {
  for (const AcupointRow& acupoint : Acupoint) {
    if (rows.empty() || rows.back().meridianId != acupoint.meridianId) rows.push_back({acupoint.meridianId, {}});
    rows.back().acupoints.push_back(acupoint);
  }
}

}  // namespace kx::settings

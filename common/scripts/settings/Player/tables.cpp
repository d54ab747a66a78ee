/*
 * Lists the player tables, with each one that is built from another placed behind its source, such
 * as AcupointServer behind Acupoint.
 */
#include "settings/any_table.hpp"

#include "settings/Player/AcupointServer.hpp"
#include "settings/Player/MenPai.hpp"
#include "settings/Player/MenPaiKongfu.hpp"
#include "settings/Player/Meridian.hpp"
#include "settings/Player/YueliLv.hpp"

namespace kx::settings {

Tables playerTables() {
  return listOf(Meridian, Acupoint, AcupointServer, MenPaiKongfu, MenPai, MenPaiStudyTour, YueliLv, StudyTourLv);
}

}  // namespace kx::settings

/*
 * Rejects a title for all practices that lacks their level, and matches its condition's
 * placeholders to its values.
 */
#include "settings/Activity/Title.hpp"

#include "settings/placeholders.hpp"

namespace kx::settings {

void TitleRow::complete() const {
  if (conditionId == egame::TitleType::AllPractice && !needVal2)
    convert::wrongValue("needVal2, the level of all practices, is missing");
  checkPlaceholders(conditionDesc.shown, needVal2 ? 2 : 1);
}

}  // namespace kx::settings

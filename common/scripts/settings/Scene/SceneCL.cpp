/*
 * Builds the client's list of scenes from Scene, with all regular scenes and a single holiday one.
 * It copies values that SceneRow::complete() computes, so Scene must be complete first.
 */
#include "settings/Scene/SceneCL.hpp"

#include "settings/Scene/Scene.hpp"

namespace kx::settings {

void SceneCLRow::finish(std::vector<SceneCLRow>& rows) {
  constexpr int kHolidayShown = 1003;
  for (const SceneRow& scene : Scene) {
    if (scene.type != 1 && scene.id != kHolidayShown) continue;
    SceneCLRow& row = rows.emplace_back(SceneCLRow{scene.lv, scene.sort, scene.id, scene.name, scene.desc, scene.drop,
                                                   scene.map, scene.pvp, scene.type, {}});
    // The holiday scene keeps an absent dropList.
    if (scene.type != 1) continue;
    row.dropList = {{{}, {}, {}, {}, {9540059}, {9540058}, {9540057}}};  // the chests are found in all scenes
    // Overwrites only the first four slots.
    std::ranges::copy(scene.dropList, row.dropList->begin());
  }
}

}  // namespace kx::settings

/*
 * Looks a scene up in `SceneCL` by a linear search, with no result for an unlisted id.
 */
#include "common_fun/map_rank.hpp"

#include "settings/Scene/SceneCL.hpp"

namespace kx::common_fun {

std::optional<MapRank> getMapRank(int sceneId) {
  for (const settings::SceneCLRow& scene : settings::SceneCL)
    if (scene.id == sceneId) return MapRank{scene.lv, scene.sort};
  return {};
}

}  // namespace kx::common_fun

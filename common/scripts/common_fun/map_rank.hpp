#pragma once

#include <optional>

namespace kx::common_fun {

/// Where the client lists an idle scene.
struct MapRank {
  int lv;    // its tier
  int sort;  // its place there
  friend bool operator==(const MapRank&, const MapRank&) = default;
};
std::optional<MapRank> getMapRank(int sceneId);

}  // namespace kx::common_fun

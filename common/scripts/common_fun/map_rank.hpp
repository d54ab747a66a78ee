#pragma once

#include <optional>

namespace kx::common_fun {

/// The position of an idle scene in the client's list.
struct MapRank {
  int lv;    // its tier
  int sort;  // its order within the tier
  friend bool operator==(const MapRank&, const MapRank&) = default;
};
std::optional<MapRank> getMapRank(int sceneId);

}  // namespace kx::common_fun

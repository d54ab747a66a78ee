#pragma once

#include "base/convert.hpp"
#include "consts/egame.hpp"

#include <map>
#include <optional>
#include <vector>

namespace kx::common_fun {

/// The counters of a player's progress. A title whose counter is absent has no level. `AllPractice` is present, but
/// stays at 0: the counters of the four practices decide.
using TitleRecord = std::map<egame::TitleType, double>;

struct TitleInfo {
  int useId = 0;  // the title that the player wears; 0: none
  TitleRecord record;
  std::map<int, std::vector<double>> activation;  // the activated titles, with values for the host's own use
};
BOOST_DESCRIBE_STRUCT(TitleInfo, (), (useId, record, activation))

/// The level that a player has reached in a title; 0 for none.
int getTitleLvById(const TitleRecord& recordInfo, int titleId);

struct WornTitle {
  int titleId;
  int titleLv;
  friend bool operator==(const WornTitle&, const WornTitle&) = default;
};
/// The title that a player wears, if he has reached a level of it.
std::optional<WornTitle> getTitleIdLv(const TitleInfo& titleInfo);

/// The rows of `Buffer` that a player's titles apply in battle. May contain duplicates.
std::vector<int> getTitleFightBuff(const TitleInfo& titleInfo);

}  // namespace kx::common_fun

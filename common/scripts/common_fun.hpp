#pragma once

#include "common_fun/account.hpp"
#include "common_fun/activity.hpp"
#include "common_fun/attr_color.hpp"
#include "common_fun/chance.hpp"
#include "common_fun/day.hpp"
#include "common_fun/faction_fight.hpp"
#include "common_fun/formula.hpp"
#include "common_fun/kongfu.hpp"
#include "common_fun/meridian.hpp"
#include "common_fun/player_text.hpp"
#include "common_fun/price.hpp"
#include "common_fun/prizes.hpp"
#include "common_fun/purchase.hpp"
#include "common_fun/purchase_prompt.hpp"
#include "common_fun/runs.hpp"
#include "common_fun/screen.hpp"
#include "common_fun/shop.hpp"
#include "common_fun/sound.hpp"
#include "common_fun/text.hpp"
#include "common_fun/time_text.hpp"
#include "common_fun/title.hpp"

/// The shared rules: what client and server work out alike. Each group has a file of its own in common_fun/.
namespace kx::common_fun {}

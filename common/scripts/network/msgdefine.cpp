/*
 * Joins the message texts of the game's features into one catalogue, which is parsed on the first
 * call of templates and kept from then on. requireMessage uses the same catalogue to turn a wrong
 * name into an Error.
 */
#include "network/msgdefine.hpp"

#include "base/error.hpp"
#include "network/msgdefine/account.hpp"
#include "network/msgdefine/arena.hpp"
#include "network/msgdefine/bag.hpp"
#include "network/msgdefine/chapter.hpp"
#include "network/msgdefine/faction.hpp"
#include "network/msgdefine/faction_business.hpp"
#include "network/msgdefine/faction_fight.hpp"
#include "network/msgdefine/hero.hpp"
#include "network/msgdefine/kongfu.hpp"
#include "network/msgdefine/meridian.hpp"
#include "network/msgdefine/mine.hpp"
#include "network/msgdefine/player.hpp"
#include "network/msgdefine/reward.hpp"
#include "network/msgdefine/scene.hpp"
#include "network/msgdefine/shared.hpp"
#include "network/msgdefine/shop.hpp"
#include "network/msgdefine/social.hpp"
#include "network/msgdefine/study_tour.hpp"
#include "network/msgdefine/tower.hpp"

namespace kx::msgdefine {

// Including a feature's header isn't enough: its text has to be listed here too, or templates
// doesn't know its messages.
constexpr std::string_view kFeatures[] = {
    kShared, kAccount, kPlayer, kBag,   kKongfu,  kScene,           kChapter,      kSocial,   kShop,      kReward,
    kArena,  kHero,    kMine,   kTower, kFaction, kFactionBusiness, kFactionFight, kMeridian, kStudyTour,
};

const msgtemplate::Templates& templates() {
  static const msgtemplate::Templates kMade = msgtemplate::parse(kFeatures);
  return kMade;
}

// Searches this catalogue alone, so a name known only to gmmsgdef or messagedef::define throws.
void requireMessage(std::string_view name) {
  if (!templates().contains(std::string(name))) throw Error("no message has the name " + std::string(name));
}

}  // namespace kx::msgdefine

/*
 * Lets a player call on, share and drink with the heroes of his list, and see which heroes another
 * player can lend.
 */
#pragma once

/// A player's heroes: getting their help, sharing them, drinking with them.
namespace kx::msgdefine {

// id and heroId aren't interchangeable: id picks the entry in the list, heroId says which hero it
// is. CS_HeroDrink sends both.
constexpr char kHero[] = R"(
// In all messages, id is the hero's entry in the player's list.
CS_HeroHelp {id}
SC_HeroHelpRet ResultAnswer
CS_HeroShare {id}
SC_HeroShareRet ResultAnswer
// Skips the waiting time before the next help.
CS_HeroHelpTime
SC_HeroHelpTimeRet ResultAnswer

CS_HeroDrink {id, heroId: HeroId, qualityId: Quality, type}
SC_HeroDrinkRet ResultAnswer + {
  isMultiple: boolean, price: PriceBlock(money, point, rmb, yueliExp, item, getItem)
}

// The heroes that a player can lend.
CS_GetHeroHelpList {plrId}
SC_GetHeroHelpListRet ResultAnswer + {plrId, heroHelpInfo: [{id, heroId: HeroId, addHeroType, passTime}]}
// By player, whether he can still help.
CS_CheakPlrHelp [boolean]
SC_CheakPlrHelpRet ResultAnswer + {helpList: [boolean]}
)";

}  // namespace kx::msgdefine

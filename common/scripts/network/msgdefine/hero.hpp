#pragma once

/// The heroes that a player has gained: their help, sharing them, drinking with them.
namespace kx::msgdefine {

constexpr char kHero[] = R"(
// Throughout, id is the player's entry of a hero.
CS_HeroHelp {id}
SC_HeroHelpRet ResultAnswer
CS_HeroShare {id}
SC_HeroShareRet ResultAnswer
// Ends the wait before the next help.
CS_HeroHelpTime
SC_HeroHelpTimeRet ResultAnswer

CS_HeroDrink {id, heroId: HeroId, qualityId: Quality, type}
SC_HeroDrinkRet ResultAnswer + {
  isMultiple: boolean, price: PriceBlock(money, point, rmb, yueliExp, item, getItem)
}

// The heroes that a player can lend.
CS_GetHeroHelpList {plrId}
SC_GetHeroHelpListRet ResultAnswer + {plrId, heroHelpInfo: [{id, heroId: HeroId, addHeroType, passTime}]}
// By player, who can still help.
CS_CheakPlrHelp [boolean]
SC_CheakPlrHelpRet ResultAnswer + {helpList: [boolean]}
)";

}  // namespace kx::msgdefine

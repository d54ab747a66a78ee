/*
 * Carries out on the server the uses that summon heroes, apply needles, rename the player or grant
 * titles. Heroes, names and titles go through `UsedItem`, which checks first and takes one unit
 * before `use` runs. The needle overrides `useItem` itself and passes its slot on to the player
 * object. Heroes are only drawn here and handed back in the result.
 */
#include "global/HeroSet.hpp"
#include "script/base/numbered.hpp"
#include "script/item/row.hpp"
#include "script/item_s/used_item.hpp"
#include "settings/Activity/Title.hpp"

/// Items that change the character, or summon heroes.
namespace kx::item_s::character {

/// Summons heroes.
class CScItem007 : public Numbered<CScItem007, With<settings::HeroParams, UsedItem>> {
 protected:
  Check check(const Player& plr, int, const Value&) const override {
    // The limit is tested before the draw, so a player one below it may still use a card that
    // yields several heroes.
    if (plr.getHeroCount() >= global::HeroSet::MaxNum) return {eopr::HeroMaxNum};
    return {};
  }

  Used use(Player&, int typeId, const Value&) const override {
    const global::HeroCard& card = global::SpecialHero::list[paramsOf(typeId).value().HeroType];
    Used used;
    // The number of heroes is settled first, within the card's bounds, and each place is then
    // filled by a separate draw. The same hero can therefore come up more than once.
    used.heroes.resize(Layer::current().random().between(card.minCount, card.maxCount));
    for (auto& hero : used.heroes) hero = draw(card);
    return used;
  }

 private:
  static const global::SpecialHeroChance& draw(const global::HeroCard& card) {
    // Adding 1 keeps a hero with chance 0 in the draw: chances 0 and 3 become weights 1 and 4 of a
    // total of 5. The total and the pick must use this same function.
    const auto weightOf = [](const global::SpecialHeroChance& hero) { return hero.chance + 1; };
    int total = 0;
    for (const auto& hero : card.heroList) total += weightOf(hero);
    return *Layer::current().random().pick(card.heroList, total, weightOf);
  }
};

/// A needle for the acupoint that the player has chosen.
class CScItem009 : public Numbered<CScItem009, With<settings::NeedleParams>> {
 public:
  Used useItem(Player& plr, int idx, const Value& acuId) const override {
    const Player::Needle needle = plr.addAcupointPlaster(sc_item::numberOf(acuId), idx);
    // A refused needle skips the update, but its result and names are still returned.
    if (needle.result == eopr::Ok) plr.update();
    return {.result = needle.result, .info = needle.names};
  }
};

/// A new name.
class CScItem010 : public Numbered<CScItem010, UsedItem> {
 protected:
  Check check(const Player&, int, const Value& name) const override { return item::checkNewName(name, true); }

  Used use(Player& plr, int, const Value& name) const override {
    plr.setName(*name.text());
    return {};
  }
};

/// A title.
class CScItem011 : public Numbered<CScItem011, With<settings::TitleParams, UsedItem>> {
 protected:
  Check check(const Player& plr, int typeId, const Value&) const override {
    if (item::hasTitle(paramsOf(typeId).value(), plr.getTitleRecord())) return {eopr::TitleHas};
    return {};
  }

  Used use(Player& plr, int typeId, const Value&) const override {
    const auto [titleId, titleLv] = paramsOf(typeId).value();
    // Titles aren't set directly: the row for this id and level supplies the condition, and that
    // condition is updated with 1.
    plr.updateTitleInfo(settings::Title[{titleId, titleLv}].conditionId, 1);
    return {};
  }
};

}  // namespace kx::item_s::character

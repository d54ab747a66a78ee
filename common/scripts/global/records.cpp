/*
 * Builds a fixed table that pairs each settings record's name with two functions: one converts its
 * values to a `Value`, the other reports the design-table ids in them. `recordOf` fills in a row
 * at compile time, and `records()` hands out the table. When a caller runs a row's
 * `eachReference`, the record's described constants go one by one to `eachReferenceIn`, which
 * descends through lists, maps and structs until it meets row ids and passes those to the caller's
 * `check`. Nothing here judges an id; that is up to `check`.
 */
#include "global/records.hpp"

#include "global/ActivityImage.hpp"
#include "global/AcupointHelp.hpp"
#include "global/Anim.hpp"
#include "global/Arena.hpp"
#include "global/ArenaPoint.hpp"
#include "global/AutoFight.hpp"
#include "global/BagCount.hpp"
#include "global/BagImage.hpp"
#include "global/BuyDespairCount.hpp"
#include "global/ChatImage.hpp"
#include "global/DailyTasks.hpp"
#include "global/DengfengTower.hpp"
#include "global/Eat.hpp"
#include "global/EventOnce.hpp"
#include "global/Faction.hpp"
#include "global/FactionFight.hpp"
#include "global/FactionRunBusiness.hpp"
#include "global/Fight.hpp"
#include "global/FightImage.hpp"
#include "global/FightMap.hpp"
#include "global/FightMusic.hpp"
#include "global/FrameImage.hpp"
#include "global/FunGuideId.hpp"
#include "global/GC.hpp"
#include "global/GameSet.hpp"
#include "global/GuaJiImage.hpp"
#include "global/GuoQing.hpp"
#include "global/HeapRmb.hpp"
#include "global/HeroSet.hpp"
#include "global/InitBattle.hpp"
#include "global/Kongfu.hpp"
#include "global/LoginPrize.hpp"
#include "global/MainStateImage.hpp"
#include "global/MenPaiFight.hpp"
#include "global/MenpaiCopies.hpp"
#include "global/Meridian.hpp"
#include "global/Mine.hpp"
#include "global/Plaster.hpp"
#include "global/PropertyImage.hpp"
#include "global/ResetPayGiveRmb.hpp"
#include "global/RoleEquip.hpp"
#include "global/SecretShop.hpp"
#include "global/ShareFightReport.hpp"
#include "global/ShopUpdate.hpp"
#include "global/SoundEffect.hpp"
#include "global/SpString.hpp"
#include "global/SpecialHero.hpp"
#include "global/StudyTour.hpp"
#include "global/SummonKongfuPoint.hpp"
#include "global/Sweep.hpp"
#include "global/TopFight.hpp"
#include "global/UILoginImage.hpp"
#include "global/Vip.hpp"
#include "global/VipPack.hpp"
#include "global/WuxueCritique.hpp"
#include "global/YueliLvFunc.hpp"
#include "global/YueliLvLimit.hpp"

namespace kx::global {

// Picks a branch by the type's shape at compile time and recurses. `field` is passed down
// unchanged, so an id deep inside a table is reported under the name of the outermost constant. A
// class that fits no branch, such as `Phrase`, is skipped silently.
template <class T>
static void eachReferenceIn(const T& value, std::string_view field, const CheckReference& check) {
  // Plain numbers end the descent, so an id declared as `int` is not reported; it has to be an
  // `Id` of its table.
  if constexpr (!std::is_class_v<T>) {
  } else if constexpr (convert::IsRowId<T>) {
    // Zeros and repeated ids are reported too.
    check(field, T::kTable, value);
  } else if constexpr (requires { value.entries; }) {
    // `Map` has no `begin()` of its own, so it needs this branch to be walked. Keys and values may
    // both hold ids.
    for (const auto& [key, element] : value.entries) {
      eachReferenceIn(key, field, check);
      eachReferenceIn(element, field, check);
    }
  } else if constexpr (requires { value.begin(); }) {
    // `Few` ends at its `count`, so unused slots aren't reported as id 0: a `PackId` with two
    // items in its three slots yields two ids.
    for (const auto& element : value) eachReferenceIn(element, field, check);
  } else if constexpr (convert::Described<T>) {
    // Visits the described members in order. For the first row of `VipPack`, the two prices and
    // `enable` yield nothing, while `PackId` leads to 9541528 and 9541513.
    [&]<class... Members>(boost::mp11::mp_list<Members...>) {
      (eachReferenceIn(value.*Members::pointer, field, check), ...);
    }(convert::Fields<T>());
  }
}

// Chosen when the template argument is a type, that is, a struct of static constants.
template <class Settings>
static constexpr SettingsRecord recordOf(std::string_view name) {
  // The lambda captures nothing, so it converts to the plain function pointer that
  // `SettingsRecord` holds.
  return {name, &show<Settings>, [](const CheckReference& check) {
            using namespace boost::describe;
            // Uses the same member filter as `show`, so both cover the same constants. One left
            // out of `BOOST_DESCRIBE_STRUCT` is neither shown nor checked. The members are static,
            // hence `*pointer` without an object.
            [&]<template <class...> class List, class... Members>(List<Members...>) {
              (eachReferenceIn(*Members::pointer, convert::nameOf(Members::name), check), ...);
            }(describe_members<Settings, mod_any_access | mod_static | mod_inherited>());
          }};
}

// Chosen when the argument is an object, such as `VipPack`, which is itself a list.
template <const auto& setting>
static constexpr SettingsRecord recordOf(std::string_view name) {
  // No member name exists here, so `check` gets an empty field.
  return {name, &show<setting>, [](const CheckReference& check) { eachReferenceIn(setting, "", check); }};
}

/// The only place where a new record is registered.
constexpr SettingsRecord kRecords[] = {
    recordOf<ActivityImage>("ActivityImage"),
    recordOf<AcupointHelp>("AcupointHelp"),
    recordOf<Anim>("Anim"),
    recordOf<Arena>("Arena"),
    recordOf<ArenaPoint>("ArenaPoint"),
    recordOf<AutoFight>("AutoFight"),
    recordOf<BagCount>("BagCount"),
    recordOf<BagImage>("BagImage"),
    recordOf<BuyDespairCount>("BuyDespairCount"),
    recordOf<ChatImage>("ChatImage"),
    recordOf<DailyTasks>("DailyTasks"),
    recordOf<DengfengTower>("DengfengTower"),
    recordOf<Eat>("Eat"),
    recordOf<EventOnce>("EventOnce"),
    recordOf<Faction>("Faction"),
    recordOf<FactionFight>("FactionFight"),
    recordOf<FactionRunBusiness>("FactionRunBusiness"),
    recordOf<Fight>("Fight"),
    recordOf<FightImage>("FightImage"),
    recordOf<FightMap>("FightMap"),
    recordOf<FightMusic>("FightMusic"),
    recordOf<FrameImage>("FrameImage"),
    recordOf<FunGuideId>("FunGuideId"),
    recordOf<GC>("GC"),
    recordOf<GameSet>("GameSet"),
    recordOf<GuaJiImage>("GuaJiImage"),
    recordOf<GuoQing>("GuoQing"),
    recordOf<HeapRmb>("HeapRmb"),
    recordOf<HeroSet>("HeroSet"),
    recordOf<InitBattle>("InitBattle"),
    recordOf<Kongfu>("Kongfu"),
    recordOf<LoginPrize>("LoginPrize"),
    recordOf<MainStateImage>("MainStateImage"),
    recordOf<MenPaiFight>("MenPaiFight"),
    recordOf<MenpaiCopies>("MenpaiCopies"),
    recordOf<Meridian>("Meridian"),
    recordOf<Mine>("Mine"),
    recordOf<Plaster>("Plaster"),
    recordOf<PropertyImage>("PropertyImage"),
    recordOf<ResetPayGiveRmb>("ResetPayGiveRmb"),
    recordOf<RoleEquip>("RoleEquip"),
    recordOf<SecretShop>("SecretShop"),
    recordOf<ShareFightReport>("ShareFightReport"),
    recordOf<ShopUpdate>("ShopUpdate"),
    recordOf<SoundEffect>("SoundEffect"),
    recordOf<SpString>("SpString"),
    recordOf<SpecialHero>("SpecialHero"),
    recordOf<StudyTour>("StudyTour"),
    recordOf<SummonKongfuPoint>("SummonKongfuPoint"),
    recordOf<Sweep>("Sweep"),
    recordOf<TopFight>("TopFight"),
    recordOf<UILoginImage>("UILoginImage"),
    recordOf<Vip>("Vip"),
    recordOf<VipPack>("VipPack"),
    recordOf<WuxueCritique>("WuxueCritique"),
    recordOf<YueliLvFunc>("YueliLvFunc"),
    recordOf<YueliLvLimit>("YueliLvLimit"),
};

// The span refers to a constant array with static storage, so it stays valid for the whole run.
std::span<const SettingsRecord> records() { return kRecords; }

}  // namespace kx::global

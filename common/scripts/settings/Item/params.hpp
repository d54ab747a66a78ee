#pragma once

#include "base/row_id.hpp"
#include "consts/egame.hpp"
#include "settings/params.hpp"

/// The parameters of the scripts of items.
namespace kx::settings {

/// Increases rewards for a limited time.
struct BuffParams {
  static constexpr std::initializer_list<int> kScripts = {1, 2};
  egame::ItemAddType AddType{};
  int ContinueTime = 0;
  egame::ItemBuffType ValueType{};
  int Value = 0;
};
BOOST_DESCRIBE_STRUCT(BuffParams, (), (AddType, ContinueTime, ValueType, Value))

/// Opens a reward package, possibly with keys.
struct BoxParams {
  static constexpr std::initializer_list<int> kScripts = {3};
  std::optional<Id<"Price">> PriceId;  // some boxes have no content yet
  std::optional<Id<"Item">> NeedItemId;
  std::optional<int> NeedItemNum;
};
BOOST_DESCRIBE_STRUCT(BoxParams, (), (PriceId, NeedItemId, NeedItemNum))

/// The effect of a break item on its kung fu.
struct BreakParams {
  static constexpr std::string_view kSigned[] = {"value"};
  static constexpr std::initializer_list<int> kScripts = {4};
  egame::KongfuEquipAddType addType{};
  int value = 0;
};
BOOST_DESCRIBE_STRUCT(BreakParams, (), (addType, value))

struct EnergyParams {
  static constexpr std::initializer_list<int> kScripts = {5};
  int Energy = 0;
};
BOOST_DESCRIBE_STRUCT(EnergyParams, (), (Energy))

struct YueliParams {
  static constexpr std::initializer_list<int> kScripts = {6};
  int Yueli = 0;
};
BOOST_DESCRIBE_STRUCT(YueliParams, (), (Yueli))

struct HeroParams {
  static constexpr std::initializer_list<int> kScripts = {7};
  Id<"SpecialHero.list"> HeroType;
};
BOOST_DESCRIBE_STRUCT(HeroParams, (), (HeroType))

/// Up to five items, of which the player chooses one.
struct ChoiceParams {
  static constexpr std::initializer_list<int> kScripts = {8};
  std::optional<Id<"Item">> ItemId1;
  std::optional<int> ItemCount1;
  std::optional<Id<"Item">> ItemId2;
  std::optional<int> ItemCount2;
  std::optional<Id<"Item">> ItemId3;
  std::optional<int> ItemCount3;
  std::optional<Id<"Item">> ItemId4;
  std::optional<int> ItemCount4;
  std::optional<Id<"Item">> ItemId5;
  std::optional<int> ItemCount5;
};
BOOST_DESCRIBE_STRUCT(ChoiceParams, (), (ItemId1, ItemCount1, ItemId2, ItemCount2, ItemId3, ItemCount3, ItemId4,
                                         ItemCount4, ItemId5, ItemCount5))

/// The effect of a needle in an acupoint, with an optional value of its own.
struct NeedleParams {
  static constexpr std::initializer_list<int> kScripts = {9};
  Id<"Plaster"> PlasterId;
  std::optional<double> Value;
};
BOOST_DESCRIBE_STRUCT(NeedleParams, (), (PlasterId, Value))

/// A new name, which the player chooses. Nothing reads the parameter.
struct RenameParams {
  static constexpr std::initializer_list<int> kScripts = {10};
  std::optional<int> unused;
};
BOOST_DESCRIBE_STRUCT(RenameParams, (), (unused))

struct TitleParams {
  static constexpr std::initializer_list<int> kScripts = {11};
  int TitleId = 0;
  int TitleLv = 0;
};
BOOST_DESCRIBE_STRUCT(TitleParams, (), (TitleId, TitleLv))

/// Every struct above belongs here: scripts without one take no parameters.
using ItemParams = boost::mp11::mp_list<BuffParams, BoxParams, BreakParams, EnergyParams, YueliParams, HeroParams,
                                        ChoiceParams, NeedleParams, RenameParams, TitleParams>;

/// The parameters that a row gives its script; nothing if a required one is missing.
template <class Params>
std::optional<Params> paramsOf(const std::array<std::string, 10>& texts) {
  std::array<std::optional<double>, 10> values;
  std::ranges::transform(texts, values.begin(), readNumber);
  return paramsFrom<Params>(values);
}

/// Sets the script of a row and its parameters.
template <class Params, class Row>
void setScript(Row& item, const Params& params) {
  item.scriptId = *Params::kScripts.begin();
  auto text = item.params.begin();
  boost::mp11::mp_for_each<convert::Fields<Params>>([&](auto field) {
    const Value value = toValue(params.*field.pointer);
    *text++ = value.isAbsent() ? "" : textOf(value);
  });
}

}  // namespace kx::settings

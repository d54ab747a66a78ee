#pragma once

#include "base/row_id.hpp"
#include "consts/egame.hpp"
#include "settings/formula.hpp"
#include "settings/params.hpp"

/// The parameters of the scripts of skills. Values are per mille unless stated otherwise.
namespace kx::settings {

/// Quantities that a fighter gains and loses, with the codes of `PlayerFightAttr`.
enum class Stock { Hp = 1, Mp = 2, AttkValue = 18 };
KX_DESCRIBE_CODES(Stock, Hp, Mp, AttkValue)
/// Those that have a maximum.
enum class BoundedStock { Hp = 1, Mp = 2 };
KX_DESCRIBE_CODES(BoundedStock, Hp, Mp)

/// Changes one or two attributes, per mille or by a flat amount.
struct AttrParams {
  static constexpr std::initializer_list<int> kScripts = {1};
  egame::PlayerFightAttr AttrType{};
  egame::ValType ValueType{};
  ByLevel Value;
  std::optional<egame::PlayerFightAttr> AttrTypeB;
  std::optional<egame::ValType> ValueTypeB;
  std::optional<ByLevel> ValueB;
};
BOOST_DESCRIBE_STRUCT(AttrParams, (), (AttrType, ValueType, Value, AttrTypeB, ValueTypeB, ValueB))

/// Changes the damage taken or dealt.
struct DamageParams {
  static constexpr std::initializer_list<int> kScripts = {2, 16};
  ByLevel Value;
};
BOOST_DESCRIBE_STRUCT(DamageParams, (), (Value))

/// Gains a share of the damage dealt.
struct GainParams {
  static constexpr std::initializer_list<int> kScripts = {3};
  Stock AttrType{};
  ByLevel Value;
};
BOOST_DESCRIBE_STRUCT(GainParams, (), (AttrType, Value))

/// Changes one or two chances.
struct ChanceParams {
  static constexpr std::initializer_list<int> kScripts = {4};
  egame::SkillRateType AttrType{};
  ByLevel Value;
  std::optional<egame::SkillRateType> AttrTypeB;
  std::optional<ByLevel> ValueB;
};
BOOST_DESCRIBE_STRUCT(ChanceParams, (), (AttrType, Value, AttrTypeB, ValueB))

/// Changes the power of kung fu.
struct PowerParams {
  static constexpr std::initializer_list<int> kScripts = {5};
  egame::ValType ValueType{};
  ByLevel Value;
};
BOOST_DESCRIBE_STRUCT(PowerParams, (), (ValueType, Value))

/// Two fighters gain or lose a share of the damage taken.
struct ShareParams {
  static constexpr std::initializer_list<int> kScripts = {6};
  std::optional<Stock> SelfAttrType;
  std::optional<ByLevel> SelfValue;
  std::optional<egame::TargetType> SelfTarget;
  std::optional<Stock> ElseAttrType;
  std::optional<ByLevel> ElseValue;
  std::optional<egame::TargetType> ElseTarget;
};
BOOST_DESCRIBE_STRUCT(ShareParams, (), (SelfAttrType, SelfValue, SelfTarget, ElseAttrType, ElseValue, ElseTarget))

struct RevivalParams {
  static constexpr std::initializer_list<int> kScripts = {7};
  ByLevel Rate;  // the chance
  ByLevel HpRate;
  ByLevel MpRate;
};
BOOST_DESCRIBE_STRUCT(RevivalParams, (), (Rate, HpRate, MpRate))

struct CounterParams {
  static constexpr std::initializer_list<int> kScripts = {8};
  ByLevel Rate;  // the chance
};
BOOST_DESCRIBE_STRUCT(CounterParams, (), (Rate))

/// Restores a share of the maximum, and a flat amount.
struct HealingParams {
  static constexpr std::initializer_list<int> kScripts = {9};
  BoundedStock AttrType{};
  ByLevel Value;
  std::optional<BoundedStock> AttrTypeB;
  std::optional<ByLevel> ValueB;  // flat
};
BOOST_DESCRIBE_STRUCT(HealingParams, (), (AttrType, Value, AttrTypeB, ValueB))

struct DrainParams {
  static constexpr std::initializer_list<int> kScripts = {10};
  egame::PlayerFightAttr AttrType{};
  egame::ValType ValueType{};
  ByLevel Value;
};
BOOST_DESCRIBE_STRUCT(DrainParams, (), (AttrType, ValueType, Value))

/// Changes the speed of the gauge. A seal subtracts more than the whole speed.
struct SpeedParams {
  static constexpr std::initializer_list<int> kScripts = {11};
  egame::ValType ValueType{};
  ByLevel Value;
  std::optional<int> StateLv;          // the grade of a seal
  std::optional<Id<"Skill">> TouchId;  // what the sealed fighter triggers
};
BOOST_DESCRIBE_STRUCT(SpeedParams, (), (ValueType, Value, StateLv, TouchId))

/// The strength of a poison, or the maximum strength that a cure removes.
struct PoisonParams {
  static constexpr std::initializer_list<int> kScripts = {13, 14};
  ByLevel Value;
};
BOOST_DESCRIBE_STRUCT(PoisonParams, (), (Value))

/// Triggers up to two more skills at once.
struct ChainParams {
  static constexpr std::initializer_list<int> kScripts = {15, 20};
  ByLevel SkillRate;  // the chance
  std::optional<Id<"Skill">> ASkillValue;
  std::optional<egame::Duration> ADurationType;
  std::optional<Id<"Skill">> BSkillValue;
  std::optional<egame::Duration> BDurationType;
};
BOOST_DESCRIBE_STRUCT(ChainParams, (), (SkillRate, ASkillValue, ADurationType, BSkillValue, BDurationType))

/// Seals a kind of kung fu.
struct SealParams {
  static constexpr std::initializer_list<int> kScripts = {17};
  egame::BufferKongfuType KongfuType{};
};
BOOST_DESCRIBE_STRUCT(SealParams, (), (KongfuType))

/// A share of the MP cost, and a flat amount.
struct PaymentParams {
  static constexpr std::initializer_list<int> kScripts = {18};
  Stock AttrType{};
  std::optional<ByLevel> Rate;
  std::optional<ByLevel> Value;  // flat
};
BOOST_DESCRIBE_STRUCT(PaymentParams, (), (AttrType, Rate, Value))

/// Shares of the current values.
struct StockParams {
  static constexpr std::initializer_list<int> kScripts = {19};
  Stock AttrType{};
  ByLevel Value;
  std::optional<Stock> AttrTypeB;
  std::optional<ByLevel> ValueB;
};
BOOST_DESCRIBE_STRUCT(StockParams, (), (AttrType, Value, AttrTypeB, ValueB))

/// Kinds of status effects.
struct StateParams {
  static constexpr std::initializer_list<int> kScripts = {21};
  std::optional<egame::SkillEffectState> StateA;
  std::optional<egame::SkillEffectState> StateB;
  std::optional<egame::SkillEffectState> StateC;

  std::array<std::optional<egame::SkillEffectState>, 3> kinds() const { return {StateA, StateB, StateC}; }
};
BOOST_DESCRIBE_STRUCT(StateParams, (), (StateA, StateB, StateC))

struct ImmunityParams : StateParams {
  static constexpr std::initializer_list<int> kScripts = {22};
  std::optional<int> StateLv;  // blocks effects up to this grade; by default all
};
BOOST_DESCRIBE_STRUCT(ImmunityParams, (StateParams), (StateLv))

/// Every struct above belongs here: scripts without one take no parameters.
using SkillParams =
    boost::mp11::mp_list<AttrParams, DamageParams, GainParams, ChanceParams, PowerParams, ShareParams, RevivalParams,
                         CounterParams, HealingParams, DrainParams, SpeedParams, PoisonParams, ChainParams, SealParams,
                         PaymentParams, StockParams, StateParams, ImmunityParams>;

}  // namespace kx::settings

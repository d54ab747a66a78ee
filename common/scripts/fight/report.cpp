/*
 * Converts attribute changes, hit flags and rounds to a `Value` and back. The first two become
 * records keyed by enum code, and an empty set gives an empty value instead of an empty record.
 * The way back reads a typed map or list and adds its entries one by one.
 */
#include "fight/report.hpp"

namespace kx::platform {

Value AttrChanges::toValue() const {
  if (empty()) return {};
  const RecordRef made = record();
  for (const auto& [attr, amount] : *this) made->set(code(attr), amount);
  return made;
}

AttrChanges AttrChanges::fromValue(const Value& value) {
  AttrChanges made;
  for (const auto& [attr, amount] : kx::fromValue<std::map<egame::PlayerFightAttr, double>>(value))
    made.add(attr, amount);
  return made;
}

}  // namespace kx::platform

namespace kx::fight {

Value HitSigns::toValue() const {
  if (mSigns == 0) return {};
  const RecordRef made = record();
  for (const egame::FightValType sign : describedCodes(egame::FightValType()).members)
    if (has(sign)) made->set(code(sign), true);
  return made;
}

HitSigns HitSigns::fromValue(const Value& value) {
  HitSigns made;
  // An entry that is present but false counts as not set.
  for (const auto& [sign, isSet] : kx::fromValue<std::map<egame::FightValType, bool>>(value))
    if (isSet) made.add(sign);
  return made;
}

Value Rounds::toValue() const { return kx::toValue(mContent->rounds); }

Rounds Rounds::fromValue(const Value& value) {
  Rounds made;
  for (RoundReport& round : kx::fromValue<std::pmr::vector<RoundReport>>(value)) made.add() = std::move(round);
  return made;
}

}  // namespace kx::fight

#pragma once

#include "base/convert.hpp"

/// Weighted tables: a total, and members of which one is drawn by its weight. A row gives the members alone; their
/// weights are summed up as it loads.
namespace kx::settings {

constexpr int weightOf(int weight) { return weight; }
template <class Member>
  requires requires(const Member& member) { member.rate; }
constexpr int weightOf(const Member& member) {
  return member.rate;
}
template <class Key, class Member>
constexpr int weightOf(const std::pair<const Key, Member>& member) {
  return weightOf(member.second);
}

/// Reads the members into a struct of a total and a list or map of members.
template <class Table>
Table weighted(const Value& members) {
  Table made;
  auto& [total, list] = made;
  list = fromValue<std::remove_cvref_t<decltype(list)>>(members);
  for (const auto& member : list) total += weightOf(member);
  return made;
}

}  // namespace kx::settings

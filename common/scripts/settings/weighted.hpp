#pragma once

#include "settings/read.hpp"

#include <utility>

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
template <class Table, class Json>
Table weighted(const Json& members) {
  Table made;
  auto& [total, list] = made;
  read(members, list);
  for (const auto& member : list) total += weightOf(member);
  return made;
}

}  // namespace kx::settings

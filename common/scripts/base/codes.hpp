#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <type_traits>

/// Describes the members of an enumeration, so that data can refer to them by name. Stands right below the enumeration:
///
///   enum class Side { Left = 1, Right = 2 };
///   KX_DESCRIBE_CODES(Side, Left, Right)
///
/// (Boost.Describe does the same, but instantiates a type for each member in every file, which slows down the build.)
#define KX_DESCRIBE_CODES(Group, ...)                                             \
  template <class Described = Group>                                              \
  constexpr auto describedCodes(Group) {                                          \
    using enum Group;                                                             \
    return ::kx::Codes{#__VA_ARGS__, std::to_array<Described>({__VA_ARGS__})};    \
  }

namespace kx {

struct Code {
  std::string_view name;
  std::int64_t code;
};

template <class Group, std::size_t N>
struct Codes {
  std::string_view names;  // "Left, Right"
  std::array<Group, N> members;

  constexpr std::array<Code, N> each() const {
    std::array<Code, N> made{};
    std::size_t begin = 0;
    for (std::size_t at = 0; at < N; ++at) {
      const std::size_t end = std::min(names.find(',', begin), names.size());
      made[at] = {names.substr(begin, end - begin), static_cast<std::int64_t>(members[at])};
      begin = std::min(names.find_first_not_of(", ", end), names.size());
    }
    return made;
  }
};
template <class Group, std::size_t N>
Codes(std::string_view, std::array<Group, N>) -> Codes<Group, N>;

template <class T>
concept IsCode = std::is_enum_v<T> && requires { describedCodes(T()); };

/// In each file that uses them or stores the enumeration in a state, as a reload compares them.
template <IsCode Group>
[[gnu::used]] inline constexpr auto kCodes = describedCodes(Group()).each();

/// The members in the order of their description.
template <IsCode Group>
std::span<const Code> codesOf() {
  return kCodes<Group>;
}

/// The name of a member; empty if no member has this number.
template <IsCode Group>
std::string_view codeName(Group member) {
  for (const Code& code : codesOf<Group>())
    if (code.code == static_cast<std::int64_t>(member)) return code.name;
  return {};
}

/// An array whose index is a member: `ByCode<Side, double> widths` has a `widths[Side::Left]`.
template <class Group, class T>
struct ByCode : std::array<T, static_cast<std::size_t>(std::ranges::max(describedCodes(Group()).members)) + 1> {
  using ByCode::array::operator[];
  constexpr T& operator[](Group member) { return (*this)[static_cast<std::size_t>(member)]; }
  constexpr const T& operator[](Group member) const { return (*this)[static_cast<std::size_t>(member)]; }
};

}  // namespace kx

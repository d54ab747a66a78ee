#pragma once

#include "base/convert.hpp"
#include "base/text.hpp"

/// The parameters that a row gives its script are described by a struct, whose fields are in the order of the
/// parameters' positions. `kScripts` lists the scripts that take them. Optional parameters are `std::optional`.
///
///   struct PoisonParams {
///     static constexpr std::initializer_list<int> kScripts = {13};
///     ByLevel Value;
///   };
///   BOOST_DESCRIBE_STRUCT(PoisonParams, (), (Value))
namespace kx::settings {

/// The code with this number; nothing if there is none.
template <class Group>
std::optional<Group> codeOf(std::optional<double> value) {
  for (const Group member : describedCodes(Group()).members)
    if (value == static_cast<int>(member)) return member;
  return {};
}

/// Whether a script takes these parameters.
template <class Params>
bool hasParams(int scriptId) {
  return std::ranges::find(Params::kScripts, scriptId) != Params::kScripts.end();
}

/// The names of the parameters, in order.
template <class Params>
std::span<const char* const> namesOf() {
  static constexpr auto kNames = []<class... Field>(boost::mp11::mp_list<Field...>) {
    return std::array{Field::name...};
  }(convert::Fields<Params>());
  return kNames;
}

/// False if a required parameter is missing or invalid.
template <class Param>
bool take(std::optional<double> value, Param& param) {
  if constexpr (convert::IsOptional<Param>) {
    if (!take(value, param.emplace())) param.reset();
    return true;
  } else if constexpr (IsCode<Param>) {
    const auto code = codeOf<Param>(value);
    if (code) param = *code;
    return code.has_value();
  } else {
    if (value) param = static_cast<Param>(*value);
    return value.has_value();
  }
}

/// The parameters with these values; nothing if a required one is missing or invalid.
template <class Params, std::size_t N>
std::optional<Params> paramsFrom(const std::array<std::optional<double>, N>& values) {
  std::optional<Params> made(std::in_place);
  bool isWhole = true;
  std::size_t at = 0;
  boost::mp11::mp_for_each<convert::Fields<Params>>(
      [&](auto field) { isWhole = take(values[at++], (*made).*field.pointer) && isWhole; });
  if (!isWhole) made.reset();
  return made;
}

}  // namespace kx::settings

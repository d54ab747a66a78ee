#pragma once

#include "settings/params.hpp"
#include "settings/row_reader.hpp"

#include <fmt/core.h>

#include <algorithm>

namespace kx::settings {

/// Throws if a parameter is invalid. Passes its references to the visitor.
void checkParam(std::string_view text, std::string_view name, bool isNeeded, const PartType& type, void* param,
                const Visitor& visitor);

/// Checks the parameters that a row gives its script, which must take one of these types.
template <class... Params, class Texts>
void checkParams(boost::mp11::mp_list<Params...>, int scriptId, const Texts& texts, const Visitor& visitor = {}) {
  const auto checkAs = [&]<class P>(P params) {
    auto text = texts.begin();
    boost::mp11::mp_for_each<convert::Fields<P>>([&](auto field) {
      auto& param = params.*field.pointer;
      using Param = std::remove_reference_t<decltype(param)>;
      const PartType& type = typeWithin<P, Param>(field.name);
      checkParam(*text++, field.name, !convert::IsOptional<Param>, type, &param, visitor);
    });
  };
  ((hasParams<Params>(scriptId) ? checkAs(Params()) : void()), ...);
  const bool isDescribed = (hasParams<Params>(scriptId) || ...);
  if (!isDescribed && std::ranges::any_of(texts, [](const auto& text) { return !text.empty(); }))
    convert::wrongValue(fmt::format("script {} takes none, or params.hpp lists no struct for them", scriptId));
}

}  // namespace kx::settings

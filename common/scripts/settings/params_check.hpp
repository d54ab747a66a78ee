#pragma once

#include "settings/params.hpp"
#include "settings/row_reader.hpp"

namespace kx::settings {

/// Reads a parameter as any part of a row, and hands on what it names.
void checkParam(std::string_view text, std::string_view name, bool isNeeded, const PartType& type, void* param,
                const Visitor& visitor);

/// Reads what a row tells its script, if that is told one of these.
template <class... Params, class Texts>
void checkParams(int scriptId, const Texts& texts, const Visitor& visitor) {
  const auto checkAs = [&]<class Told>(Told params) {
    auto text = texts.begin();
    boost::mp11::mp_for_each<convert::Fields<Told>>([&](auto field) {
      auto& param = params.*field.pointer;
      using Param = std::remove_reference_t<decltype(param)>;
      const PartType& type = typeWithin<Told, Param>(field.name);
      checkParam(*text++, field.name, !convert::IsOptional<Param>, type, &param, visitor);
    });
  };
  ((isTold<Params>(scriptId) ? checkAs(Params()) : void()), ...);
}

}  // namespace kx::settings

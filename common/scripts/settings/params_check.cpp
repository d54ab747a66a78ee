/*
 * Reads one script parameter into its field: the text goes through the type's own reader, then the
 * visitor gets the texts and references found in it.
 */
#include "settings/params_check.hpp"

#include <boost/json/value.hpp>
#include <fmt/core.h>

namespace kx::settings {

void checkParam(std::string_view text, std::string_view name, bool isNeeded, const PartType& type, void* param,
                const Visitor& visitor) {
  if (text.empty() && !isNeeded) return;
  try {
    if (text.empty()) convert::wrongValue("the parameter is missing");
    // Text that isn't a number goes on as a JSON string, so a parameter can also be a formula or a
    // code's name.
    const auto number = readNumber(text);
    type.read(number ? Json(*number) : Json(text), param);
    if (type.visit) type.visit(param, visitor);
  } catch (const Error& error) {
    convert::throwWithin(text.empty() ? std::string(name) : fmt::format("{} \"{}\"", name, text), error);
  }
}

}  // namespace kx::settings

#include "base/format.hpp"

#include "base/error.hpp"

#include <fmt/args.h>
#include <fmt/printf.h>

namespace kx {

/// Replaces each %s whose argument is a number with %d or %.14g.
static std::string convertNumbers(std::string format, std::initializer_list<Argument> arguments) {
  constexpr std::string_view kConversions[] = {"d", ".14g", "s"};  // by the argument's type
  const Argument* next = arguments.begin();
  for (std::size_t at = 0; next != arguments.end() && (at = format.find('%', at)) != std::string::npos; ++at) {
    at = conversionAt(format, at);
    if (at == std::string::npos) break;
    if (format[at] == '%') continue;
    if (format[at] == 's') format.replace(at, 1, kConversions[next->content().index()]);
    ++next;
  }
  return format;
}

std::string fillIn(std::string_view format, std::initializer_list<Argument> arguments) {
  fmt::dynamic_format_arg_store<fmt::printf_context> store;
  store.reserve(arguments.size(), 0);
  for (const Argument& argument : arguments)
    std::visit([&](const auto& content) { store.push_back(content); }, argument.content());
  try {
    return fmt::vsprintf(fmt::string_view(convertNumbers(std::string(format), arguments)), store);
  } catch (const fmt::format_error& fault) {
    throw Error(fmt::format("\"{}\": {}", format, fault.what()));
  }
}

}  // namespace kx

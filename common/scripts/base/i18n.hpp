#pragma once

#include "base/format.hpp"
#include "base/value.hpp"

/// Displayed texts. They are written in simplified Chinese; the catalogue "i18n/zh_TW.mo" gives the form that is shown.
namespace kx::i18n {

/// The text's translation, or the text itself. The catalogue is read on the first call.
std::string tr(std::string_view text);

/// The translation of a format, or the format itself where the translation has other placeholders.
std::string trFormat(Format format);

template <class Arg, class... Args>
std::string tr(Format format, const Arg& arg, const Args&... args) {
  return fillIn(trFormat(format), arg, args...);
}

/// True: the catalogue is shut down, and texts come back as they are. False: the next `tr` reads it again.
void disable(bool flag = false);

}  // namespace kx::i18n

namespace kx {

using i18n::tr;

/// A displayed text of a design table, translated as the table loads.
struct Text {
  std::string shown;

  Text() = default;
  explicit Text(std::string_view source) : shown(source.empty() ? std::string() : tr(source)) {}
  operator const std::string&() const { return shown; }
  bool empty() const { return shown.empty(); }

  Value toValue() const { return shown; }
  static Text fromValue(const Value& value);
};

/// One that keeps its places, "%s", until somebody reads it. Its row type sees to it that it has no more of them than
/// there are values.
struct TextWithPlaces : Text {
  using Text::Text;
  TextWithPlaces(Text text) : Text(std::move(text)) {}
};

}  // namespace kx

#pragma once

#include "base/format.hpp"
#include "base/value.hpp"

/// Translates displayed texts. The sources are in simplified Chinese, the translations in the catalogue
/// "i18n/zh_TW.mo".
namespace kx::i18n {

/// The text's translation, or the text itself. The catalogue is loaded on the first call.
std::string tr(std::string_view text);

/// The translation of a format, or the format itself if the translation's placeholders differ.
std::string trFormat(Format format);

template <class Arg, class... Args>
std::string tr(Format format, const Arg& arg, const Args&... args) {
  return fillIn(trFormat(format), arg, args...);
}

/// True shuts the catalogue down, and texts are no longer translated. False makes the next `tr` load it again.
void disable(bool flag = false);

/// Makes the next `tr` load the catalogue again, which a build has updated with the texts of new code.
void followReload();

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

/// A text with placeholders, "%s", that are filled in on use. Its row type checks that it has no more placeholders than
/// there are values.
struct TextFormat : Text {
  using Text::Text;
  TextFormat(Text text) : Text(std::move(text)) {}
};

}  // namespace kx

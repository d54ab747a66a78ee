/*
 * Looks displayed texts up in the platform's catalogue, which is parsed on demand; `tr`, `disable`
 * and `followReload` control this through one shared flag in the layer's state.
 */
#include "base/i18n.hpp"

#include "base/convert.hpp"
#include "base/layer.hpp"

namespace kx::i18n {

struct Catalogue {
  bool loaded = false;
  bool isOff = false;
};

std::string tr(std::string_view text) {
  Layer& layer = Layer::current();
  platform::Catalogue* catalogue = layer.services().catalogue;
  if (catalogue == nullptr) return std::string(text);
  if (bool& loaded = layer.state<Catalogue>().loaded; !loaded) {
    // Set before parsing, so that a parse that throws isn't repeated for each later text.
    loaded = true;
    catalogue->parse("i18n/zh_TW.mo");
  }
  return catalogue->tr(text);
}

/// The placeholders of a format, concatenated.
static std::string placeholders(std::string_view format) {
  std::string found;
  for (std::size_t at = format.find('%'); at < format.size(); at = format.find('%', at)) {
    const std::size_t end = conversionAt(format, at);
    if (end == std::string_view::npos) return found += format.substr(at);
    // "%%" takes no value, so "%d%% of %s" gives "%d%s".
    if (format[end] != '%') found += format.substr(at, end - at + 1);
    at = end + 1;
  }
  return found;
}

std::string trFormat(Format format) {
  std::string translated = tr(format.text());
  // The order counts, too: a translation with "%d %s" is rejected for a source with "%s %d".
  if (translated == format.text() || placeholders(translated) == placeholders(format.text())) return translated;
  return std::string(format.text());
}

void disable(bool flag) {
  Layer& layer = Layer::current();
  layer.state<Catalogue>() = {.loaded = flag, .isOff = flag};
  if (flag && layer.services().catalogue != nullptr) layer.services().catalogue->shutdown();
}

void followReload() {
  auto& [loaded, isOff] = state<Catalogue>();
  // After `disable(true)` the flag stays true, so a reload doesn't turn translation on again.
  loaded = isOff;
}

}  // namespace kx::i18n

namespace kx {

Text Text::fromValue(const Value& value) { return Text(kx::fromValue<std::string>(value)); }

}  // namespace kx

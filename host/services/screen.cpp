/*
 * Describes in text what a graphical client would display. The screen passes its `Write` on to the
 * nodes it creates, so their output and its own arrive in one stream, in the order of the calls.
 * Nothing advances by itself: a section of an animation ends when `endSection` is called, and a
 * dialog waits in `mPrompt` until `press` answers it.
 */
#include "host/services/screen.hpp"

#include "settings/Host/OpResult.hpp"

#include <fmt/core.h>

#include <utility>

namespace kx::host {

void FlashAnim::playSection(std::string_view section) {
  mSection = section;
  write("plays " + mSection);
}

void FlashAnim::endSection() {
  // Passes a copy of the name, because the callback may start the next section and so overwrite
  // `mSection`.
  if (mCallback && mCallback->onAnimSectionEnd) mCallback->onAnimSectionEnd(*this, std::string(mSection));
}

std::shared_ptr<platform::FlashAnim> Screen::newAnim(const std::string& samPath, int,
                                                     std::optional<platform::AnimCallback> callback) {
  return std::make_shared<FlashAnim>(mWrite, samPath, std::move(callback));
}

/// Only the real client has the images, so every sprite has the same size.
std::shared_ptr<platform::Node> Screen::newSprite(const std::string& image) {
  return std::make_shared<WrittenNode<platform::Node>>(mWrite, image, platform::Size{100, 100});
}

std::shared_ptr<platform::Node> Screen::newRectangle(platform::Size size) {
  return std::make_shared<WrittenNode<platform::Node>>(mWrite, "rectangle", size);
}

namespace {

class Clipper : public WrittenNode<platform::Clipper> {
 public:
  explicit Clipper(Write write) : WrittenNode(std::move(write), "mask") {}
  // Holding the stencil keeps it alive even if the caller lets go of it. It has no effect on the
  // output.
  void setStencil(std::shared_ptr<platform::Node> stencil) override { mStencil = std::move(stencil); }
  void setInverted(bool inverted) override { write(inverted ? "hides what it covers" : "shows what it covers"); }

 private:
  std::shared_ptr<platform::Node> mStencil;
};

}  // namespace

std::shared_ptr<platform::Clipper> Screen::newClipper() { return std::make_shared<Clipper>(mWrite); }

void Screen::open(std::string_view layout, const Value& data) {
  // Without data the colon is left out too: "screen bag" instead of "screen bag: ".
  mWrite(fmt::format("screen {}{}", layout, data.isAbsent() ? "" : ": " + textOf(data)));
}

void Screen::ask(std::string_view dialog, platform::Prompt prompt) {
  mWrite(fmt::format("{} [{}]: {}", dialog, prompt.buttons, prompt.text));
  // Replaces a dialog that is still unanswered, so `press` can no longer reach the earlier
  // callback.
  mPrompt = std::move(prompt);
}

void Screen::showOpResult(int result, std::span<const Value> values) {
  const settings::OpResultRow* row = settings::OpResult.find(result);
  // A code without a row is still shown, as in "result 7", but its values are dropped.
  if (row == nullptr) return mWrite("result " + std::to_string(result));
  std::vector<std::string> shown;  // the server sends the names of fragments untranslated
  for (const Value& value : values) shown.push_back(tr(textOf(value)));
  mWrite(settings::fillPlaceholders(row->text, shown));
}

void Screen::press(std::string_view button) {
  // The prompt is taken out before its callback runs, since the callback may ask the next
  // question, which clearing afterwards would delete. A second press without a new dialog finds an
  // empty prompt and does nothing.
  const platform::Prompt answered = std::exchange(mPrompt, {});
  if (answered.onButton) answered.onButton(button);
}

}  // namespace kx::host

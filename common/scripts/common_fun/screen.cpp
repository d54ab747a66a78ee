/*
 * Creates and controls animations, builds progress bars, and maps device points to the centred
 * picture. A bar is made of a clipper, whose stencil defines the visible area, and content nodes
 * that are shifted out of that area as the progress falls. Everything on screen is made through
 * the host's `Screen` service, which must therefore be available before these functions are
 * called.
 */
#include "common_fun/screen.hpp"

#include "base/layer.hpp"

#include <algorithm>

namespace kx::common_fun {

constexpr std::string_view kSection = "effect";

void onEffectEnd(FlashAnim& anim, std::string_view section, bool continu) {
  if (section != kSection) return;
  if (continu)
    anim.playSection(kSection);
  else
    setAnimVisible(&anim, false);
}

std::shared_ptr<FlashAnim> getFlashAnim(const std::string& samPath, bool continu,
                                        std::optional<platform::AnimCallback> callback, int id) {
  // The default handler is added only to a callback that the caller has passed. Without one,
  // nothing here repeats or hides the animation.
  if (callback && !callback->onAnimSectionEnd)
    callback->onAnimSectionEnd = [continu](FlashAnim& anim, std::string_view section) {
      onEffectEnd(anim, section, continu);
    };
  return hostService(&Services::screen).newAnim(samPath, id, std::move(callback));
}

void setAnimVisible(FlashAnim* anim, bool istrue) {
  if (anim == nullptr) return;
  anim->setVisible(istrue);
  if (istrue)
    anim->playSection(kSection);
  else
    anim->pause();
}

static void putAtOrigin(Node& node) {
  node.setAnchorPoint(0, 0);
  node.setPosition(0, 0);
}

MaskBar::MaskBar(std::shared_ptr<platform::Clipper> clipper, Size area, Anims content, bool isHorizontal)
    : mask(std::move(clipper)), size(area), anims(std::move(content)), mIsHorizontal(isHorizontal) {
  // Anchor and position are set to the origin so that `setSchedule` can treat each position as a
  // plain offset from the full bar.
  for (const auto& anim : anims) {
    mask->addChild(anim);
    putAtOrigin(*anim);
  }
  setSchedule(50);
}

void MaskBar::setSchedule(double schedule) {
  mSchedule = std::clamp(schedule, 0.0, 100.0);
  // Runs from -1 (empty) to 0 (full). At 25 with a width of 200 it is -0.75, which moves the
  // content to x = -150 and leaves 50 units of equally wide content in view.
  const double missing = mSchedule / 100 - 1;
  for (const auto& anim : anims)
    anim->setPosition(mIsHorizontal ? missing * size.width : 0, mIsHorizontal ? 0 : missing * size.height);
}

MaskBar getMaskBar(const std::variant<std::string, Size>& area, MaskBar::Anims anims, bool direction,
                   Node& parentNode) {
  platform::Screen& screen = hostService(&Services::screen);
  const std::string* image = std::get_if<std::string>(&area);
  const std::shared_ptr<Node> stencil = image ? screen.newSprite(*image) : screen.newRectangle(std::get<Size>(area));
  putAtOrigin(*stencil);
  const std::shared_ptr<platform::Clipper> clipper = screen.newClipper();
  clipper->setStencil(stencil);
  parentNode.addChild(clipper);
  return {clipper, stencil->size(), std::move(anims), direction};
}

AbsPosInfo getAbsPosInfo() {
  constexpr Size drawn{640, 960};
  const Size size = hostService(&Services::screen).designSize();
  // The smaller scale fits the whole picture, and the other direction gets the margins. For a
  // design size of 960 by 960 the scales are 1.5 and 1, so x is (960 - 640) / 2 = 160 and y is 0.
  const double across = size.width / drawn.width, down = size.height / drawn.height;
  return {size, across > down ? (size.width - down * drawn.width) / 2 : 0,
          across < down ? (size.height - across * drawn.height) / 2 : 0};
}

Point getAbsPos(double x, double y) {
  const AbsPosInfo info = getAbsPosInfo();
  return {x - info.x, y - info.y};
}

}  // namespace kx::common_fun

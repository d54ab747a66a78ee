#pragma once

#include "platform/screen.hpp"

#include <variant>
#include <vector>

/// What a client's screens are made of.
namespace kx::common_fun {

using platform::FlashAnim;
using platform::Node;
using platform::Size;

/// An animation, whose section "effect" is the one that screens play. With a callback that doesn't say what happens
/// when the section ends, the animation begins again or, unless `continu`, disappears.
std::shared_ptr<FlashAnim> getFlashAnim(const std::string& samPath, bool continu,
                                        std::optional<platform::AnimCallback> callback = {}, int id = 0);

/// Shows and plays an animation, or pauses and hides it.
void setAnimVisible(FlashAnim* anim, bool istrue);

/// A bar that fills up: its content slides behind a mask.
class MaskBar {
 public:
  using Anims = std::vector<std::shared_ptr<Node>>;

  MaskBar(std::shared_ptr<platform::Clipper> clipper, Size area, Anims content, bool isHorizontal);

  const std::shared_ptr<platform::Clipper> mask;
  const Size size;
  const Anims anims;

  /// From 0, empty, to 100.
  void setSchedule(double schedule);
  double getSchedule() const { return mSchedule; }

  void setPosition(double x, double y) { mask->setPosition(x, y); }
  void setZOrder(int order) { mask->setZOrder(order); }
  void removeAllChildrenWithCleanup(bool cleanup) { mask->removeAllChildrenWithCleanup(cleanup); }
  void setInverted(bool inverted) { mask->setInverted(inverted); }

 private:
  bool mIsHorizontal;
  double mSchedule = 0;
};

/// A half-full bar. The mask has the shape of an image, or is a rectangle; `direction` lies the bar down.
MaskBar getMaskBar(const std::variant<std::string, Size>& area, MaskBar::Anims anims, bool direction, Node& parentNode);

/// Screens are drawn for 640 by 960; on others the picture is centred between two margins.
struct AbsPosInfo {
  Size size;
  double x;  // the margins
  double y;
};
AbsPosInfo getAbsPosInfo();

struct Point {
  double x;
  double y;
};
/// A point of the device, as the picture counts.
Point getAbsPos(double x, double y);

}  // namespace kx::common_fun

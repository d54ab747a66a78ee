#pragma once

#include "platform/screen.hpp"

#include <variant>
#include <vector>

/// Building blocks of a client's screens.
namespace kx::common_fun {

using platform::FlashAnim;
using platform::Node;
using platform::Size;

/// Creates an animation; screens play its section "effect". If the callback has no handler for the section's end, the
/// section is repeated or, unless `continu`, the animation is hidden.
std::shared_ptr<FlashAnim> getFlashAnim(const std::string& samPath, bool continu,
                                        std::optional<platform::AnimCallback> callback = {}, int id = 0);

/// Shows and plays an animation, or pauses and hides it.
void setAnimVisible(FlashAnim* anim, bool istrue);

/// A progress bar, whose content slides behind a mask.
class MaskBar {
 public:
  using Anims = std::vector<std::shared_ptr<Node>>;

  MaskBar(std::shared_ptr<platform::Clipper> clipper, Size area, Anims content, bool isHorizontal);

  const std::shared_ptr<platform::Clipper> mask;
  const Size size;
  const Anims anims;

  /// From 0 (empty) to 100.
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

/// Creates a half-full bar. The mask is an image or a rectangle; `direction` makes the bar horizontal.
MaskBar getMaskBar(const std::variant<std::string, Size>& area, MaskBar::Anims anims, bool direction, Node& parentNode);

/// Screens are designed for 640 by 960. With another aspect ratio they are centred between two margins.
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
/// Converts a point on the device to the coordinates of the centred picture.
Point getAbsPos(double x, double y);

}  // namespace kx::common_fun

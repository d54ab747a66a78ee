#pragma once

#include "base/value.hpp"
#include "consts/egame.hpp"

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>

/// What the layer needs from a client's screen and sound.
namespace kx::platform {

struct Size {
  double width = 0;
  double height = 0;
  friend bool operator==(const Size&, const Size&) = default;
};

/// A node of the scene graph. Its position is that of its anchor point, relative to its parent; both default to (0, 0).
class Node {
 public:
  virtual ~Node() = default;
  virtual void setVisible(bool visible) = 0;
  virtual void setPosition(double x, double y) = 0;
  virtual void setAnchorPoint(double x, double y) = 0;
  virtual void setZOrder(int order) = 0;
  virtual void setColor(egame::Color color) = 0;
  virtual void addChild(std::shared_ptr<Node> child) = 0;
  virtual void removeAllChildrenWithCleanup(bool cleanup) = 0;
  virtual Size size() const = 0;
};

/// An animation, played by its named sections.
class FlashAnim : public Node {
 public:
  virtual void playSection(std::string_view section) = 0;
  virtual void pause() = 0;
};

/// Events of an animation.
struct AnimCallback {
  std::function<void(FlashAnim& anim, std::string_view section)> onAnimSectionEnd{};
};

/// A clipping node: its children are visible only inside the stencil or, if inverted, only outside it.
class Clipper : public Node {
 public:
  virtual void setStencil(std::shared_ptr<Node> stencil) = 0;
  virtual void setInverted(bool inverted) = 0;
};

/// A question without a title, which the player answers with a button.
struct Prompt {
  std::string text{};
  std::string buttons = "cancel+sure";
  std::function<void(std::string_view button)> onButton{};
};

class Screen {
 public:
  virtual ~Screen() = default;

  /// The resolution that the screens are laid out for on this device.
  virtual Size designSize() = 0;

  virtual std::shared_ptr<FlashAnim> newAnim(const std::string& samPath, int id,
                                             std::optional<AnimCallback> callback) = 0;
  virtual std::shared_ptr<Node> newSprite(const std::string& image) = 0;
  virtual std::shared_ptr<Node> newRectangle(Size size) = 0;
  virtual std::shared_ptr<Clipper> newClipper() = 0;

  /// Opens a screen by name, with its opening effect, and passes it the data. The layer opens "vip", where players pay,
  /// and "buy_money".
  virtual void open(std::string_view layout, const Value& data = {}) = 0;
  /// Shows a prompt in the named dialog, or else in a message box. The layer names only "msg_two".
  virtual void ask(std::string_view dialog, Prompt prompt) = 0;
  virtual void ask(Prompt prompt) = 0;
  /// Shows the text of an operation's result, formatted with the values.
  virtual void showOpResult(int result, std::span<const Value> values) = 0;
};

class Sounds {
 public:
  virtual ~Sounds() = default;

  /// The player's settings; on by default.
  struct Setup {
    bool isSound = true;
    bool isBgMusic = true;
  };
  virtual Setup getStoSysSetup() = 0;
  /// "android", "ios", "win32" or another system.
  virtual std::string_view system() = 0;
  /// Resolves a file name to the path that the engine loads.
  virtual std::string fullPath(const std::string& file) = 0;

  virtual void playEffect(const std::string& path, bool loop) = 0;
  virtual void playEffect(const std::string& path, bool loop, bool playing) = 0;
  /// Uses the second audio player, for compressed files.
  virtual void playCompressedEffect(const std::string& path, bool loop) = 0;
  virtual void stopAllEffects() = 0;
  virtual void switchMusic(const std::string& file) = 0;
  virtual void stopMusic() = 0;
};

}  // namespace kx::platform

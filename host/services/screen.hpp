/*
 * Turns calls on the platform's screen and its nodes into lines of text, which go to the `Write`
 * function handed over at construction. A node puts its own name in front of what it reports, so
 * the lines of different nodes can be told apart. Children are only kept alive, never drawn. The
 * screen itself remembers one prompt at a time, which is what a pressed button refers to.
 */
#pragma once

#include "platform/screen.hpp"

#include <fmt/core.h>

#include <vector>

/// The screen of a client without one: it prints a line of text for everything that would be shown.
namespace kx::host {

using Write = std::function<void(const std::string& line)>;

/// The base of all nodes. `Kind` is the interface that the node implements.
template <class Kind>
class WrittenNode : public Kind {
 public:
  // `write` must hold a function: calling an empty `std::function` throws. The size is fixed here,
  // since no setter changes it.
  WrittenNode(Write write, std::string name, platform::Size size = {})
      : mWrite(std::move(write)), mName(std::move(name)), mSize(size) {}

  void setVisible(bool visible) override { write(visible ? "appears" : "disappears"); }
  void setPosition(double x, double y) override { write(fmt::format("stands at {}, {}", x, y)); }
  // The anchor point and the order of stacking leave no trace in the text.
  void setAnchorPoint(double, double) override {}
  void setZOrder(int) override {}
  void setColor(egame::Color color) override {
    write(fmt::format("has the colour {}, {}, {}", color.r, color.g, color.b));
  }
  // The node shares ownership of the child, which therefore lives at least until the children are
  // removed or the node is destroyed. Nothing is written.
  void addChild(std::shared_ptr<platform::Node> child) override { mChildren.push_back(std::move(child)); }
  // Gives up this node's share of each child; one that is also held elsewhere lives on. The flag
  // makes no difference.
  void removeAllChildrenWithCleanup(bool) override { mChildren.clear(); }
  platform::Size size() const override { return mSize; }

 protected:
  // Puts the name and a space in front: a node named "a.sam" that is made visible writes "a.sam
  // appears".
  void write(const std::string& what) const { mWrite(mName + " " + what); }

 private:
  Write mWrite;
  std::string mName;
  platform::Size mSize;
  std::vector<std::shared_ptr<platform::Node>> mChildren;
};

class FlashAnim : public WrittenNode<platform::FlashAnim> {
 public:
  // The path serves as the node's name, so each line of an animation starts with it.
  FlashAnim(Write write, std::string samPath, std::optional<platform::AnimCallback> callback)
      : WrittenNode(std::move(write), std::move(samPath)), mCallback(std::move(callback)) {}

  void playSection(std::string_view section) override;
  void pause() override { write("pauses"); }
  /// Ends the section that is playing.
  void endSection();

 private:
  std::optional<platform::AnimCallback> mCallback;
  std::string mSection;
};

class Screen : public platform::Screen {
 public:
  explicit Screen(Write write, platform::Size designSize = {640, 960})
      : mWrite(std::move(write)), mDesignSize(designSize) {}

  platform::Size designSize() override { return mDesignSize; }
  std::shared_ptr<platform::FlashAnim> newAnim(const std::string& samPath, int id,
                                               std::optional<platform::AnimCallback> callback) override;
  std::shared_ptr<platform::Node> newSprite(const std::string& image) override;
  std::shared_ptr<platform::Node> newRectangle(platform::Size size) override;
  std::shared_ptr<platform::Clipper> newClipper() override;
  void open(std::string_view layout, const Value& data) override;
  void ask(std::string_view dialog, platform::Prompt prompt) override;
  // Takes the same way as a prompt with a dialog of its own, under the name "message".
  void ask(platform::Prompt prompt) override { ask("message", std::move(prompt)); }
  void showOpResult(int result, std::span<const Value> values) override;

  /// Presses a button of the latest prompt.
  void press(std::string_view button);

 private:
  Write mWrite;
  platform::Size mDesignSize;
  platform::Prompt mPrompt;
};

}  // namespace kx::host

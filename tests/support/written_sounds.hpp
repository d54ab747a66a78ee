/*
 * Passes playback calls as text lines straight to the callback given at construction, in call
 * order and without storing them; queries for setup, system and path write nothing.
 */
#pragma once

#include "platform/screen.hpp"

#include <filesystem>

namespace kx::test {

/// Writes a line for everything that would be played.
class WrittenSounds : public platform::Sounds {
 public:
  using Write = std::function<void(const std::string& line)>;
  explicit WrittenSounds(Write write, std::string system = "linux")
      : mWrite(std::move(write)), mSystem(std::move(system)) {}

  // Public so that a test can change it between calls; `getStoSysSetup` returns a copy of its
  // current state.
  Setup setup;

  Setup getStoSysSetup() override { return setup; }
  std::string_view system() override { return mSystem; }
  // A relative path is resolved against the working directory, and the file need not exist.
  std::string fullPath(const std::string& file) override { return std::filesystem::absolute(file); }
  void playEffect(const std::string& path, bool loop) override { mWrite("sound: " + path + times(loop)); }
  // With `loop` true and `playing` false, "a.ogg" gives "sound: a.ogg again and again, not yet".
  void playEffect(const std::string& path, bool loop, bool playing) override {
    mWrite("sound: " + path + times(loop) + (playing ? "" : ", not yet"));
  }
  void playCompressedEffect(const std::string& path, bool loop) override {
    mWrite("compressed sound: " + path + times(loop));
  }
  void stopAllEffects() override { mWrite("all sounds stop"); }
  void switchMusic(const std::string& file) override { mWrite("music: " + file); }
  void stopMusic() override { mWrite("the music stops"); }

 private:
  static std::string times(bool loop) { return loop ? " again and again" : ""; }

  Write mWrite;
  std::string mSystem;
};

}  // namespace kx::test

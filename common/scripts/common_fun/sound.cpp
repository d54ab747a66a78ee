/*
 * Plays effects and background music through the host's `Sounds` service, after checking the
 * player's settings at each call. Effects pass through `playIfOn`, which resolves the file's full
 * path just before playing.
 */
#include "common_fun/sound.hpp"

#include "base/layer.hpp"
#include "platform/screen.hpp"

namespace kx::common_fun {

using platform::Sounds;

static Sounds& sounds() { return hostService(&Services::sounds); }

template <class Play>
static void playIfOn(const std::string& file, Play play) {
  // The setting is tested before the name, so a call with an empty file name still silences
  // running effects when sound is off.
  if (!sounds().getStoSysSetup().isSound)
    sounds().stopAllEffects();
  else if (!file.empty())
    play(sounds().fullPath(file));
}

void playEffect(const std::string& file, bool bLoop) {
  playIfOn(file, [&](const std::string& path) { sounds().playEffect(path, bLoop); });
}

void playEffectPlaying(const std::string& file, bool bLoop, bool isplay) {
  playIfOn(file, [&](const std::string& path) { sounds().playEffect(path, bLoop, isplay); });
}

void playOggEffect(const std::string& file, bool bLoop) {
  // On any other system the call does nothing, not even stop the effects.
  const std::string_view system = sounds().system();
  if (system == "android")
    playEffect(file, bLoop);
  else if (system == "win32" || system == "ios")
    playIfOn(file, [&](const std::string& path) { sounds().playCompressedEffect(path, bLoop); });
}

void playBackSound(const std::string& file) {
  if (sounds().getStoSysSetup().isBgMusic)
    sounds().switchMusic(file);
  else
    sounds().stopMusic();
}

}  // namespace kx::common_fun

#pragma once

#include <string>

/// A client's sounds, subject to the player's settings.
namespace kx::common_fun {

// If the player has turned sounds off, these stop all that are still playing.
void playEffect(const std::string& file, bool bLoop);
void playEffectPlaying(const std::string& file, bool bLoop, bool isplay);
void playOggEffect(const std::string& file, bool bLoop);

/// Switches the background music.
void playBackSound(const std::string& file);

}  // namespace kx::common_fun

#pragma once

#include <string>

/// Sounds of a client, as far as the player has them on.
namespace kx::common_fun {

// Once the player turns sounds off, the next one that would play ends those that still do.
void playEffect(const std::string& file, bool bLoop);
void playEffectPlaying(const std::string& file, bool bLoop, bool isplay);
void playOggEffect(const std::string& file, bool bLoop);

/// Switches the background music.
void playBackSound(const std::string& file);

}  // namespace kx::common_fun

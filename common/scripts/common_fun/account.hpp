#pragma once

#include "consts/egame.hpp"

#include <string_view>

namespace kx::common_fun {

/// Six to eleven digits and letters.
bool checkAccount(std::string_view account);
/// Four to eleven digits and letters.
bool checkPassword(std::string_view password);
/// Eleven digits.
bool checkPhone(std::string_view phone);

/// Whether a channel counts as the game's own.
bool isTavrinChannel(egame::ChannelType channel);

}  // namespace kx::common_fun

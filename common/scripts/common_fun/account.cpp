/*
 * Checks account names, passwords and phone numbers by length and characters, and tells the game's
 * own channels from others. The three checks share one helper, which takes inclusive length bounds
 * and a test for one character. Length is counted in bytes, and a letter outside ASCII fails the
 * test.
 */
#include "common_fun/account.hpp"

#include <algorithm>

namespace kx::common_fun {

static bool isDigit(char c) { return c >= '0' && c <= '9'; }
static bool isDigitOrLetter(char c) { return isDigit(c) || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); }

static bool consistsOf(std::string_view text, std::size_t least, std::size_t most, bool (*isAllowed)(char)) {
  return text.size() >= least && text.size() <= most && std::ranges::all_of(text, isAllowed);
}

bool checkAccount(std::string_view account) { return consistsOf(account, 6, 11, isDigitOrLetter); }
bool checkPassword(std::string_view password) { return consistsOf(password, 4, 11, isDigitOrLetter); }
bool checkPhone(std::string_view phone) { return consistsOf(phone, 11, 11, isDigit); }

bool isTavrinChannel(egame::ChannelType channel) {
  switch (channel) {
    using enum egame::ChannelType;
    case Tavrin:
    case IApppayOnlineGameSdk:
    case OnlineGameSinaSdk:
    case GDTSdk:
    case LuokuangSdk: return true;
    default: return false;
  }
}

}  // namespace kx::common_fun

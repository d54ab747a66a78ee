#pragma once

#include "host/player/player.hpp"
#include "platform/names.hpp"

#include <map>
#include <memory>
#include <mutex>
#include <set>

namespace kx::host {

/// A character, and the login that plays him. Whoever works with him holds the lock.
struct Character {
  explicit Character(Player made) : player(std::move(made)) {}

  std::mutex mutex;
  Player player;
  std::uint64_t login = 0;  // the newest that has asked for him
};

/// Accounts and characters, for all script threads of a server. An account has one character, who shares its id.
class Store : public platform::Names {
 public:
  struct Login {
    std::uint64_t number;  // a later login of the account has a greater one
    std::int64_t accountId;
    std::string password;  // for reconnecting, until the next login
  };

  /// The distribution channel answers for the user. His first login makes the account.
  Login logIn(const std::string& userName);
  /// Nothing for a wrong password.
  std::optional<Login> logInAgain(const std::string& userName, const std::string& password);

  std::shared_ptr<Character> character(std::int64_t accountId) const;
  /// Nothing where the name was taken in the meantime, or where the account has a character already.
  std::shared_ptr<Character> addCharacter(Player player);

  /// An error where somebody else has the name.
  void rename(const std::string& before, const std::string& name);

  bool checkPlayerName(const std::string& name) override;
  /// There are no factions.
  bool checkFactionName(const std::string&) override { return false; }

 private:
  struct Account {
    std::int64_t id = 0;
    std::string passwordHash{};
  };

  std::string passwordHash(const std::string& userName) const;

  mutable std::mutex mMutex;
  std::uint64_t mLogins = 0;
  std::map<std::string, Account> mAccounts;                        // by user name
  std::map<std::int64_t, std::shared_ptr<Character>> mCharacters;  // by account
  std::set<std::string> mNames;
};

}  // namespace kx::host

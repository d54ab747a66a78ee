#pragma once

#include "host/player/player.hpp"
#include "platform/names.hpp"

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <set>

namespace kx::host {

/// A thread holds one of these at a time, and gets an error when it asks for another: two threads that work with a
/// character each would wait for the other's for ever.
class CharacterMutex {
 public:
  void lock();
  void unlock();

 private:
  std::mutex mMutex;
};

/// A character, and the login that plays him. Whoever works with him holds the lock.
struct Character {
  explicit Character(Player made) : player(std::move(made)) {}

  CharacterMutex mutex;
  Player player;
  std::uint64_t login = 0;  // the newest that has asked for him
};

/// Accounts and characters, for all script threads of a server. An account has one character, who shares its id.
class Store : public platform::Names {
 public:
  struct Login {
    std::uint64_t number;  // a later login of the account has a greater one
    std::int64_t accountId;
    std::string userName;
    std::string password;  // for reconnecting, until the account logs out or in anew
  };

  /// Gets the number of a login that is over, as its account has logged in anew. An account has one connection, so what
  /// it leaves unread has a bound.
  using Farewell = std::function<void(std::uint64_t number)>;

  /// The distribution channel answers for the user. His first login makes the account. `farewell` is for this login.
  Login logIn(const std::string& userName, Farewell farewell = {});
  /// Nothing for a wrong password.
  std::optional<Login> logInAgain(const std::string& userName, const std::string& password, Farewell farewell = {});
  /// Whoever finds the login's password afterwards can do nothing with it.
  void logOut(const Login& login);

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
    std::uint64_t login = 0;  // the latest
    Farewell farewell{};
  };

  Login newLogin(const std::string& userName, const std::string& password, Farewell farewell);

  mutable std::mutex mMutex;
  std::uint64_t mLogins = 0;
  std::map<std::string, Account> mAccounts;                        // by user name
  std::map<std::int64_t, std::shared_ptr<Character>> mCharacters;  // by account
  std::set<std::string> mNames;
};

}  // namespace kx::host

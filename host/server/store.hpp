#pragma once

#include "host/player/player.hpp"
#include "platform/names.hpp"

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <set>

namespace kx::host {

/// A mutex of which a thread can hold only one at a time; locking a second one throws. This prevents deadlocks.
class CharacterMutex {
 public:
  void lock();
  void unlock();

 private:
  std::mutex mMutex;
};

/// A character, and the login that plays him. Lock the mutex before using the character.
struct Character {
  explicit Character(Player made) : player(std::move(made)) {}

  CharacterMutex mutex;
  Player player;
  std::uint64_t login = 0;  // the number of the latest login
};

/// The accounts and characters of a server. Thread-safe. An account has one character, with the same id.
class Store : public platform::Names {
 public:
  struct Login {
    std::uint64_t number;  // increases with each login
    std::int64_t accountId;
    std::string userName;
    std::string password;  // for reconnecting, until the account logs out or logs in again
    bool hasLeft = false;  // the game: only a new login can enter it again
  };

  /// Called with a login's number when a later login replaces it. The server then closes the old connection, so that
  /// each account has only one, with a limited buffer.
  using OnReplaced = std::function<void(std::uint64_t number)>;

  /// Logs in a user whom the distribution channel has authenticated. The first login creates the account.
  Login logIn(const std::string& userName, OnReplaced onReplaced = {});
  /// Reconnects. Nothing if the password is wrong.
  std::optional<Login> logInAgain(const std::string& userName, const std::string& password,
                                  OnReplaced onReplaced = {});
  /// Invalidates the login's password.
  void logOut(const Login& login);

  /// Null if the account has no character.
  std::shared_ptr<Character> character(std::int64_t accountId) const;
  /// Null if the name is taken, or if the account already has a character.
  std::shared_ptr<Character> addCharacter(Player player);

  /// All characters by the user names of their accounts, to save them.
  std::map<std::string, std::shared_ptr<Character>> characters() const;
  /// Adds a saved character and his account. Throws after the first login: a newcomer could have the character's id.
  void restore(const std::string& userName, Player player);

  /// Throws if the name is taken. The old one stays taken until the next start: the player may be saved with it.
  void rename(const std::string& before, const std::string& name);

  bool checkPlayerName(const std::string& name) override;
  /// The small server has no factions.
  bool checkFactionName(const std::string&) override { return false; }

 private:
  struct Account {
    std::int64_t id = 0;
    std::string passwordHash{};
    std::uint64_t login = 0;  // the latest
    OnReplaced onReplaced{};
  };

  Login newLogin(const std::string& userName, const std::string& password, OnReplaced onReplaced);
  std::shared_ptr<Character> add(Player player);

  mutable std::mutex mMutex;
  std::uint64_t mLogins = 0;
  std::int64_t mLastId = 0;                                        // of an account
  std::map<std::string, Account> mAccounts;                        // by user name
  std::map<std::int64_t, std::shared_ptr<Character>> mCharacters;  // by account
  std::set<std::string> mNames;  // by `withoutEmojiForms`
};

}  // namespace kx::host

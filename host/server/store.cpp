/*
 * Keeps accounts, logins and characters in memory for all script threads. One mutex guards the
 * maps and is held only briefly, while each character has his own for the time he is used. Logins
 * are numbered across the whole server, and an account remembers its latest number and a callback,
 * through which the next login displaces it. Names are reserved in a common form, so that variants
 * of one collide.
 */
#include "host/server/store.hpp"

#include "base/text.hpp"
#include "host/services/token.hpp"

#include <openssl/sha.h>

namespace kx::host {

// One flag per thread for all the mutexes, so it also detects a second lock on a different
// character.
static thread_local bool tHoldsCharacter = false;

void CharacterMutex::lock() {
  // Throws before waiting. Otherwise two threads that each hold a character and want the other's
  // would wait forever.
  if (tHoldsCharacter) throw Error("this thread already holds a character: release it before locking another one");
  mMutex.lock();
  tHoldsCharacter = true;
}

void CharacterMutex::unlock() {
  tHoldsCharacter = false;
  mMutex.unlock();
}

/// Passwords are random tokens, so a fast hash is as secure as a slow one, and wrong guesses cost the server little.
static std::string hashOf(const std::string& password) {
  std::string hash(SHA256_DIGEST_LENGTH, '\0');
  SHA256(reinterpret_cast<const unsigned char*>(password.data()), password.size(),
         reinterpret_cast<unsigned char*>(hash.data()));
  return hash;
}

// The caller holds `mMutex`, and the account must exist. The old callback runs under that lock
// too, so it must not call the store.
Store::Login Store::newLogin(const std::string& userName, const std::string& password, OnReplaced onReplaced) {
  Account& account = mAccounts.at(userName);
  // Must precede the assignments below, as it needs the old callback and number. If users A, B and
  // A log in, they get 1, 2 and 3, and the third login reports 1 as replaced.
  if (account.onReplaced) account.onReplaced(account.login);
  account.onReplaced = std::move(onReplaced);
  account.login = ++mLogins;
  return {account.login, account.id, userName, password};
}

Store::Login Store::logIn(const std::string& userName, OnReplaced onReplaced) {
  const std::string password = newToken();
  const std::lock_guard lock(mMutex);
  const auto [account, isNew] = mAccounts.try_emplace(userName);
  // Ids continue after the highest restored one: after 5 and 9, a newcomer gets 10.
  if (isNew) account->second.id = ++mLastId;
  account->second.passwordHash = hashOf(password);
  return newLogin(userName, password, std::move(onReplaced));
}

std::optional<Store::Login> Store::logInAgain(const std::string& userName, const std::string& password,
                                              OnReplaced onReplaced) {
  const std::lock_guard lock(mMutex);
  const auto found = mAccounts.find(userName);
  if (found == mAccounts.end() || found->second.passwordHash != hashOf(password)) return {};
  // The password stays the same, so it also works for the next reconnection.
  return newLogin(userName, password, std::move(onReplaced));
}

void Store::logOut(const Login& login) {
  const std::lock_guard lock(mMutex);
  Account& account = mAccounts.at(login.userName);
  // A login that has been replaced must not invalidate the password of its successor. A cleared
  // hash matches no password, because `hashOf` returns 32 bytes.
  if (account.login == login.number) account.passwordHash.clear();
}

std::shared_ptr<Character> Store::character(std::int64_t accountId) const {
  const std::lock_guard lock(mMutex);
  const auto found = mCharacters.find(accountId);
  return found == mCharacters.end() ? nullptr : found->second;
}

std::shared_ptr<Character> Store::add(Player player) {
  const std::int64_t id = player.info().id;
  // Needs `mMutex`. The id is checked first, so that a refused character doesn't reserve a name.
  if (mCharacters.contains(id) || !mNames.insert(withoutEmojiForms(player.info().name)).second) return nullptr;
  return mCharacters[id] = std::make_shared<Character>(std::move(player));
}

std::shared_ptr<Character> Store::addCharacter(Player player) {
  const std::lock_guard lock(mMutex);
  return add(std::move(player));
}

std::map<std::string, std::shared_ptr<Character>> Store::characters() const {
  const std::lock_guard lock(mMutex);
  std::map<std::string, std::shared_ptr<Character>> all;
  for (const auto& [userName, account] : mAccounts)
    if (const auto found = mCharacters.find(account.id); found != mCharacters.end()) all[userName] = found->second;
  return all;
}

void Store::restore(const std::string& userName, Player player) {
  const std::int64_t id = player.info().id;
  const std::lock_guard lock(mMutex);
  if (mLogins != 0) throw Error("restore characters before the first login: a newcomer may have got the id of one");
  // The account is checked before `add`, which would otherwise leave a character behind on
  // failure.
  if (mAccounts.contains(userName) || add(std::move(player)) == nullptr)
    throw Error("the character of " + userName + " can't be restored: his account, id or name is taken");
  mAccounts[userName].id = id;
  mLastId = std::max(mLastId, id);
}

void Store::rename(const std::string& before, const std::string& name) {
  // The player's own name is in the set too, so without this, keeping it would throw.
  if (name == before) return;
  const std::lock_guard lock(mMutex);
  if (!mNames.insert(withoutEmojiForms(name)).second) throw Error("the name " + name + " is taken");
}

bool Store::checkPlayerName(const std::string& name) {
  const std::lock_guard lock(mMutex);
  return mNames.contains(withoutEmojiForms(name));
}

}  // namespace kx::host

#include "host/server/store.hpp"

#include "host/token.hpp"

#include <crypt.h>

namespace kx::host {

/// Passwords are made here and can't be guessed, so a quick hash is as good as a slow one. Empty for a text that is no
/// password.
static std::string hashOf(const std::string& password, const std::string& setting) {
  crypt_data space{};
  const char* hash = crypt_rn(password.c_str(), setting.c_str(), &space, sizeof space);
  return hash == nullptr ? "" : hash;
}

static std::string newHash(const std::string& password) {
  char setting[CRYPT_GENSALT_OUTPUT_SIZE] = "";
  crypt_gensalt_rn("$5$", 1000, nullptr, 0, setting, sizeof setting);
  std::string hash = hashOf(password, setting);
  if (hash.empty()) throw Error("this system can't hash passwords");
  return hash;
}

Store::Login Store::logIn(const std::string& userName) {
  std::string password = newToken();
  std::string hash = newHash(password);
  const std::lock_guard lock(mMutex);
  Account& account = mAccounts[userName];
  if (account.id == 0) account.id = static_cast<std::int64_t>(mAccounts.size());
  account.passwordHash = std::move(hash);
  return {++mLogins, account.id, std::move(password)};
}

std::optional<Store::Login> Store::logInAgain(const std::string& userName, const std::string& password) {
  const std::string hash = hashOf(password, passwordHash(userName));
  const std::lock_guard lock(mMutex);
  const auto found = mAccounts.find(userName);
  if (found == mAccounts.end() || found->second.passwordHash != hash) return {};
  return Login{++mLogins, found->second.id, password};
}

std::string Store::passwordHash(const std::string& userName) const {
  const std::lock_guard lock(mMutex);
  const auto found = mAccounts.find(userName);
  return found == mAccounts.end() ? "" : found->second.passwordHash;
}

std::shared_ptr<Character> Store::character(std::int64_t accountId) const {
  const std::lock_guard lock(mMutex);
  const auto found = mCharacters.find(accountId);
  return found == mCharacters.end() ? nullptr : found->second;
}

std::shared_ptr<Character> Store::addCharacter(Player player) {
  const std::lock_guard lock(mMutex);
  auto& place = mCharacters[player.info().id];
  if (place != nullptr || !mNames.insert(player.info().name).second) return nullptr;
  return place = std::make_shared<Character>(std::move(player));
}

void Store::rename(const std::string& before, const std::string& name) {
  if (name == before) return;
  const std::lock_guard lock(mMutex);
  if (!mNames.insert(name).second) throw Error("the name " + name + " is taken");
  mNames.erase(before);
}

bool Store::checkPlayerName(const std::string& name) {
  const std::lock_guard lock(mMutex);
  return mNames.contains(name);
}

}  // namespace kx::host

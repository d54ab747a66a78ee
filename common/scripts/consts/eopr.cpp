/*
 * Keeps the codes of results by name in shared state, which init() fills and Result::code() reads.
 */
#include "consts/eopr.hpp"

#include "base/layer.hpp"

namespace kx::eopr {

struct Codes {
  std::map<std::string, int, std::less<>> byName;
};

int Result::code() const {
  const auto& codes = state<Codes>().byName;
  if (const auto found = codes.find(name); found != codes.end()) return found->second;
  throw Error("the result " + std::string(name) + " has no code: it isn't in OpResult, or eopr::init() wasn't called");
}

void init(const std::map<int, std::string>& names) {
  if (names.empty()) throw Error("the table OpResult isn't loaded");
  // A name that is absent from a later table keeps the code it had before.
  for (const auto& [code, name] : names) state<Codes>().byName[name] = code;
}

}  // namespace kx::eopr

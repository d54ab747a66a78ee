#pragma once

#include "base/value.hpp"

#include <functional>
#include <span>

/// A registry of all settings records that hold values.
namespace kx::global {

using CheckReference = std::function<void(std::string_view field, std::string_view table, int id)>;

struct SettingsRecord {
  std::string_view name;
  Value (*show)();
  /// Calls `check` for each id of a design table's row in its values.
  void (*eachReference)(const CheckReference& check);
};

std::span<const SettingsRecord> records();

}  // namespace kx::global

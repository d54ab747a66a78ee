#pragma once

#include "base/value.hpp"

#include <functional>
#include <span>

/// Every settings record that holds values.
namespace kx::global {

using CheckName = std::function<void(std::string_view field, std::string_view table, int id)>;

struct SettingsRecord {
  std::string_view name;
  Value (*show)();
  /// Hands on the rows of design tables that its values name.
  void (*eachName)(const CheckName& check);
};

std::span<const SettingsRecord> records();

}  // namespace kx::global

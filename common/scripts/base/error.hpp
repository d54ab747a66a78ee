#pragma once

#include <stdexcept>

namespace kx {

/// Thrown for programming errors (an undeclared field, a closed stream) and for invalid data (a line of a table, a
/// message, a formula). Code that reads external data catches it. An operation that a player may attempt returns a
/// result code instead.
class Error : public std::runtime_error {
  using std::runtime_error::runtime_error;
};

}  // namespace kx

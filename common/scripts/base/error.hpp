#pragma once

#include <stdexcept>

namespace kx {

/// What stops the work at hand: a programming error (an undeclared field, a stream used while closed), or data that
/// isn't as it must be (a line of a table, a message, a formula). Whoever reads what others have written catches it.
/// What a player may well attempt is answered with a result instead.
class Error : public std::runtime_error {
  using std::runtime_error::runtime_error;
};

}  // namespace kx

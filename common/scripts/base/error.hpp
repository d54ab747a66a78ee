#pragma once

#include <stdexcept>

namespace kx {

/// A programming error: an undeclared field, a missing row that must exist, a stream used while closed.
/// What can go wrong in ordinary use is answered with a result instead.
class Error : public std::runtime_error {
  using std::runtime_error::runtime_error;
};

}  // namespace kx

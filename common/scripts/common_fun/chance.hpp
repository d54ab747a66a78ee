#pragma once

namespace kx::common_fun {

/// Rolls a chance of `rate` in `allRate`. If `allRate` is above 10, the rate is rounded down, but any positive rate
/// counts as at least 1, and a certain outcome takes no random number.
bool randomResult(double rate, int allRate);

}  // namespace kx::common_fun

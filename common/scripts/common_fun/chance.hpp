#pragma once

namespace kx::common_fun {

/// Whether a chance of `rate` in `allRate` comes true. Above a total of 10 a fraction of the rate doesn't count, but
/// any rate above 0 is a chance of at least 1, and a certain outcome draws nothing.
bool randomResult(double rate, int allRate);

}  // namespace kx::common_fun

#pragma once

#include "settings/formula.hpp"

namespace kx::common_fun {

using settings::getFormulaVal;

}  // namespace kx::common_fun

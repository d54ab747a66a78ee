#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// What it costs to move something from one piece of equipment to another, in silver.
struct EquipMoney {
  /// Moves forge levels.
  static double Inherit(double srcQuality, double srcLv, double forgeLv, double descQuality, double descLv) {
    const double better = descQuality - srcQuality;
    const double qualityPart = better > 0 ? 1000 * better : better == 0 ? 1000 : std::ceil(1000 * (1 / -better));
    const double levelPart = srcLv < descLv ? 3000 * (descLv - srcLv) : srcLv == descLv ? 1000 : 500;
    return levelPart + qualityPart + 500 * forgeLv;
  }

  /// Moves an extra attribute.
  static double Fusion(double descQuality, double descLv) { return descLv * descQuality * 500 + descLv * 500; }
  /// Undoes that, whatever the quality.
  static double FusionBack(double /*descQuality*/, double descLv) { return descLv * 10; }
};

}  // namespace kx::global

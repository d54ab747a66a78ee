#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// The silver costs of transferring something from one piece of equipment to another.
struct EquipMoney {
  /// Transfers forge levels.
  static double Inherit(double srcQuality, double srcLv, double forgeLv, double descQuality, double descLv) {
    const double better = descQuality - srcQuality;
    const double qualityPart = better > 0 ? 1000 * better : better == 0 ? 1000 : std::ceil(1000 * (1 / -better));
    const double levelPart = srcLv < descLv ? 3000 * (descLv - srcLv) : srcLv == descLv ? 1000 : 500;
    return levelPart + qualityPart + 500 * forgeLv;
  }

  /// Transfers an extra attribute.
  static double Fusion(double descQuality, double descLv) { return descLv * descQuality * 500 + descLv * 500; }
  /// Undoes `Fusion`. The quality doesn't count.
  static double FusionBack(double /*descQuality*/, double descLv) { return descLv * 10; }
};

}  // namespace kx::global

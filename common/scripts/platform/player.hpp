#pragma once

namespace kx::platform {

/// The player of a client, as the server last told it.
class OwnPlayer {
 public:
  virtual ~OwnPlayer() = default;
  /// The premium currency that he has paid for in all.
  virtual double getVipPayRmb() = 0;
  /// Whether he has so much premium currency now.
  virtual bool cheakRmb(double amount) = 0;

  // Purchases of today, and the energy that the next one brings.
  virtual int getBuyEnergyCount() = 0;
  virtual int getBuyEnergyValue() = 0;
  virtual int getBuyRunBusinessCount() = 0;
};

}  // namespace kx::platform

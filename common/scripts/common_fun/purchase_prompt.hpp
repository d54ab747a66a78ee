#pragma once

/// Dialogs that offer purchases to the client's player.
namespace kx::common_fun {

/// Offers to open the payment screen.
void showUIPayNotice();
/// Offers to open the screen that sells silver.
void showBuyMoneyNotice();
/// Offers energy, and buys it after the player has confirmed the price.
void showBuyEnergyNotice();
/// Buys another trade run after the player has confirmed the price.
void showBuyRunBusinessNotice();

}  // namespace kx::common_fun

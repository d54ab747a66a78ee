#pragma once

/// Dialogs that offer a client's player what he can buy.
namespace kx::common_fun {

/// Leads to the payment screen.
void showUIPayNotice();
/// Leads to the screen that sells silver.
void showBuyMoneyNotice();
/// Offers energy and, once more with its price, buys it.
void showBuyEnergyNotice();
/// Buys another trade run, once the player agrees to its price.
void showBuyRunBusinessNotice();

}  // namespace kx::common_fun

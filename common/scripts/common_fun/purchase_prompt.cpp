/*
 * Chains dialogs that end in a purchase request to the game server or in another screen. Each
 * dialog carries a plain function that runs when the player presses "sure"; the energy notice
 * carries the price confirmation, so an affordable purchase passes two dialogs before anything is
 * sent. The price and the purchases left are worked out here for display only: the messages to the
 * server contain neither.
 */
#include "common_fun/purchase_prompt.hpp"

#include "base/i18n.hpp"
#include "base/layer.hpp"
#include "global/Vip.hpp"
#include "platform/network.hpp"
#include "platform/player.hpp"
#include "platform/screen.hpp"

namespace kx::common_fun {

using global::Vip;

static platform::Screen& screen() { return hostService(&Services::screen); }
static platform::OwnPlayer& player() { return hostService(&Services::ownPlayer); }

static platform::Prompt prompt(std::string text, void (*onSure)()) {
  // Buttons are told apart by name, and any name but "sure" is ignored here. The lambda copies the
  // function pointer, so it doesn't depend on the caller's stack frame when the player answers
  // later.
  return {.text = std::move(text), .onButton = [onSure](std::string_view button) {
            if (button == "sure") onSure();
          }};
}

static void notice(std::string text, void (*onSure)()) { screen().ask("msg_two", prompt(std::move(text), onSure)); }

void openPayment() { screen().open("vip"); }
void openMoneyShop() { screen().open("buy_money", true); }
void sendBuyEnergy() { hostService(&Services::gameServer).send("CS_BuyEnergy"); }
void sendBuyRunBusiness() { hostService(&Services::gameServer).send("CS_BuyRunBusiness"); }

void showUIPayNotice() { notice(tr("您的元宝不足，是否前往充值？"), &openPayment); }

void showBuyMoneyNotice() { notice(tr("您的银两不足，是否前往购买？"), &openMoneyShop); }

/// Asks for confirmation of the price. A player who can't afford it is offered the payment screen instead.
static void confirm(int price, std::string text, void (*buy)()) {
  if (player().cheakRmb(price))
    screen().ask(prompt(std::move(text), buy));
  else
    showUIPayNotice();
}

void confirmBuyEnergy() {
  const int bought = player().getBuyEnergyCount();
  const int allowed = Vip::levelOf(player().getVipPayRmb()).BuyEnergy.count;
  // Prices go by the ordinal of the purchase: with 2 made today, this looks up the price of the
  // 3rd.
  const int price = Vip::BuyEnergyRmb(bought + 1);
  confirm(price,
          tr("是否花费%d元宝购买%d点体力？\n今日还可购买%d次，每日最多%d次", price, player().getBuyEnergyValue(),
             allowed - bought, allowed),
          &sendBuyEnergy);
}

void showBuyEnergyNotice() { notice(tr("您的体力不足，是否购买体力？"), &confirmBuyEnergy); }

void showBuyRunBusinessNotice() {
  const int bought = player().getBuyRunBusinessCount();
  const int allowed = Vip::levelOf(player().getVipPayRmb()).BuyRunBusiness.count;
  const int price = Vip::BuyRunBusinessRmb(bought + 1);
  confirm(price,
          tr("是否花费%d元宝购买%d次跑商？\n今日还可购买%d次，每日最多%d次", price,
             Vip::BuyRunBusinessValue(bought + 1), allowed - bought, allowed),
          &sendBuyRunBusiness);
}

}  // namespace kx::common_fun

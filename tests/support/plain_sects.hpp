#pragma once

#include "settings/Player/MenPai.hpp"
#include "support/test_rows.hpp"

namespace kx::settings {

/// The sects, all open and with the same few gifts for every new member, whatever their rows say.
struct PlainSects : TestRows<MenPaiRow> {
  static constexpr int kBlade = 951111201;

  PlainSects() : TestRows(MenPai, plain()) {}

 private:
  static std::vector<MenPaiRow> plain() {
    std::vector<MenPaiRow> sects(MenPai.begin(), MenPai.end());
    for (MenPaiRow& sect : sects) {
      sect.isOpen = egame::MenPaiIsOpen::Open;
      sect.kongfu = {1161411};
      sect.item = {kBlade};
      sect.money = 1500;
      sect.point = 450;
    }
    return sects;
  }
};

/// The sects of study tours, all open, with a portrait for guests of either sex.
struct HostSects : TestRows<MenPaiStudyTourRow> {
  HostSects() : TestRows(MenPaiStudyTour, open()) {}

 private:
  static std::vector<MenPaiStudyTourRow> open() {
    std::vector<MenPaiStudyTourRow> sects(MenPaiStudyTour.begin(), MenPaiStudyTour.end());
    for (MenPaiStudyTourRow& sect : sects) {
      sect.isOpen = egame::MenPaiIsOpen::Open;
      sect.maleHead = sect.femaleHead = "guest.png";
    }
    return sects;
  }
};

}  // namespace kx::settings

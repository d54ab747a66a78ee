#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/Player/Meridian.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A point on a meridian, which holds a needle once it is open. Its id is the meridian's times 100, plus its position.
struct AcupointRow {
  static constexpr std::string_view kNeeded[] = {"name", "meridianId", "needItemNum"};
  static constexpr std::string_view kComputed[] = {"quality"};
  static constexpr std::string_view kSigned[] = {"posx", "posy"};
  static constexpr Numbered kNumbered = Numbered::InHundreds;
  int id = 0;
  Text name;
  std::string desc;
  Id<"Meridian"> meridianId;
  egame::Quality quality = egame::Quality::White;  // that of its meridian
  FromOneTo<6> type;                               // the `effectType` of the needles that fit
  Id<"Item"> needItemId = 102;                     // the price of opening it: learning points
  int needItemNum = -1;
  int hotTime = 0;
  int coolTime = 600;
  int posx = 0;  // on the client's screen
  int posy = 0;

  void complete() {
    if (id / 100 != meridianId) convert::wrongValue("the id must begin with meridianId");
    if (needItemNum == 0 && id != 101) convert::wrongValue("needItemNum must be positive: only acupoint 101 is free");
    if (const MeridianRow* meridian = Meridian.find(meridianId)) quality = meridian->quality;
  }
};
BOOST_DESCRIBE_STRUCT(AcupointRow, (), (id, name, desc, meridianId, quality, type, needItemId, needItemNum, hotTime,
                                        coolTime, posx, posy))

inline constinit Table<AcupointRow> Acupoint{"Player/Acupoint"};

}  // namespace kx::settings

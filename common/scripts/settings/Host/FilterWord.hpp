#pragma once

#include "base/pattern.hpp"
#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A word that players can't use, as a text pattern on one of the lists.
struct FilterWordRow {
  egame::KeyWrodType list{};
  std::string word;
  bool standsAlone = false;  // doesn't match next to a Latin letter: "GM", but not in "Sigma"

  void complete() const {
    try {
      if (!kx::Pattern(word).find("")) return;
    } catch (const Error& fault) {
      convert::wrongValue(std::string("word is no pattern: ") + fault.what() + ". Put a % before special characters");
    }
    convert::wrongValue("word matches every text");
  }
};
BOOST_DESCRIBE_STRUCT(FilterWordRow, (), (list, word, standsAlone))

inline constinit Table<FilterWordRow, &FilterWordRow::list, &FilterWordRow::word> FilterWord{"Host/FilterWord"};

}  // namespace kx::settings

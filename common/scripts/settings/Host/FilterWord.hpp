#pragma once

#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A word that players can't use, as a text pattern on one of the lists.
struct FilterWordRow {
  egame::KeyWrodType list{};
  std::string word;
  bool standsAlone = false;  // doesn't match next to a Latin letter: "GM", but not in "Sigma"

  void complete() const;
};
BOOST_DESCRIBE_STRUCT(FilterWordRow, (), (list, word, standsAlone))

inline constinit Table<FilterWordRow, &FilterWordRow::list, &FilterWordRow::word> FilterWord{"Host/FilterWord"};

}  // namespace kx::settings

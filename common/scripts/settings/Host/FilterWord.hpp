#pragma once

#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A word that players can't use: a text pattern, on one of the lists.
struct FilterWordRow {
  egame::KeyWrodType list{};
  std::string word;
};
BOOST_DESCRIBE_STRUCT(FilterWordRow, (), (list, word))

inline constinit Table<FilterWordRow, &FilterWordRow::list, &FilterWordRow::word> FilterWord{"Host/FilterWord"};

}  // namespace kx::settings

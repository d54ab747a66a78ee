#pragma once

#include "settings/placeholders.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

struct ItemRow;

/// A kind of needle. Items are generated from it: a needle of each quality, and the broken needle that composes the
/// white one.
struct NeedleRow {
  static constexpr std::string_view kNeeded[] = {"name", "desc", "effect", "values", "descId", "icon"};

  int id = 0;              // the ids of its items start with it
  std::string name;        // the word before 银针 or 断针
  TextFormat desc;         // for the amount; against a sect, for the sect before it
  Id<"Plaster"> effect;    // the effect in an acupoint
  FromOneTo<6> effectType;  // 1 attributes, 2 kung fu, 3 armed kung fu, 4 states received, 5 sects, 6 states caused
  std::array<int, 6> values{};  // by quality; per mille or flat, depending on the effect
  int descId = 0;
  int icon = 0;
  bool canBreak = true;  // whether there are broken needles of this kind

  /// The white needle. Those of the other qualities have the next ids.
  int firstItem() const { return 10 * id; }

  void complete() const;
};
BOOST_DESCRIBE_STRUCT(NeedleRow, (), (id, name, desc, effect, effectType, values, descId, icon, canBreak))

inline constinit Table<NeedleRow> Needle{"Item/Needle"};

void addNeedles(std::vector<ItemRow>& items);

}  // namespace kx::settings

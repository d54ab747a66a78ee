#pragma once

#include "common_fun/title.hpp"
#include "script/base/sc_item.hpp"
#include "settings/Scene/Price.hpp"

/// What client and server alike read of an item's row.
namespace kx::item {

using Params = std::initializer_list<const char*>;

inline constexpr Params kBuffParams{"AddType", "ContinueTime", "ValueType", "Value"};
inline constexpr Params kBoxParams{"PriceId", "NeedItemId", "NeedItemNum"};
inline constexpr Params kChoiceParams{"ItemId1",    "ItemCount1", "ItemId2",    "ItemCount2", "ItemId3",
                                      "ItemCount3", "ItemId4",    "ItemCount4", "ItemId5",    "ItemCount5"};
inline constexpr Params kHeroParams{"HeroType"};
inline constexpr Params kNeedleParams{"PlasterId", "Value"};
inline constexpr Params kTitleParams{"TitleId", "TitleLv"};

/// The keys that opening one box takes.
struct Keys {
  int typeId;
  int count;
};
std::optional<Keys> keysOf(const sc_item::CScItem& box, int typeId);

/// The reward package in a box; nothing, with an error line, where its row names none.
const settings::PriceRow* packageOf(const sc_item::CScItem& box, int typeId);

/// Whether the player has reached the title's level already.
bool hasTitle(const sc_item::CScItem& item, int typeId, const common_fun::TitleRecord& record);

/// Only the server knows which names are taken.
sc_item::Check checkNewName(const Value& name, bool isServer);

}  // namespace kx::item

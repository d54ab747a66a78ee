#pragma once

#include "base/value.hpp"

#include <boost/unordered/unordered_flat_map.hpp>

#include <span>
#include <string>
#include <string_view>

/// What messages carry, written as text:
///
///   CS_ExpandBag                                      no payload
///   GM_CS_GetGMList {}                                an empty record
///   CS_UseItem {index, count, args: any}              a field without a type is a number
///   SC_RecvServerTime number                          or a bare number, `text` or `boolean`
///   CS_SellItems [{idx, count}]                       entries by number: a list, or a map by ids or slots
///   AttrPair = {key, val}                             a record that several messages share
///   ItemId = number                                   or a name for what a number stands for
///   SC_LockItemRet ResultAnswer + {isLock: boolean}   the fields of both
///   SC_LoginPrizeRet {price: PriceBlock(money, item)} only these fields
///
/// A definition ends with its line, unless a bracket is open. A sender may leave out every field, and adds none.
namespace kx::msgtemplate {

/// By message name. A template is absent for a message without payload, the text "ALL" for one that carries anything,
/// an example of a bare value, or a record with an example for each field. In a record, position 1 describes all
/// numbered entries.
using Templates = boost::unordered_flat_map<std::string, Value>;

/// Reads the texts one after the other; each sees the records of those before it. An error names the message and what
/// is wrong with it.
Templates parse(std::span<const std::string_view> texts);

}  // namespace kx::msgtemplate

#pragma once

#include "base/value.hpp"

#include <boost/unordered/unordered_flat_map.hpp>

#include <span>
#include <string>
#include <string_view>

/// The payloads of messages, defined as text:
///
///   CS_ExpandBag                                      no payload
///   GM_CS_GetGMList {}                                an empty record
///   CS_UseItem {index, count, args: any}              a field without a type is a number
///   SC_RecvServerTime number                          or a bare number, `text` or `boolean`
///   CS_SellItems [{idx, count}]                       numbered entries: a list, or a map by id or slot
///   AttrPair = {key, val}                             a record that several messages share
///   ItemId = number                                   or a name for what a number stands for
///   SC_LockItemRet ResultAnswer + {isLock: boolean}   the fields of both
///   SC_LoginPrizeRet {price: PriceBlock(money, item)} only these fields
///
/// A definition ends with its line, unless a bracket is open. All fields are optional, and no others are allowed.
namespace kx::msgtemplate {

/// Templates by message name. A template is absent for a message without payload, the text "ALL" for one with any
/// payload, an example of a bare value, or a record with an example of each field. In a record, position 1 describes
/// all numbered entries.
using Templates = boost::unordered_flat_map<std::string, Value>;

/// Parses the texts in order; each can use the records defined in earlier ones. Errors name the message and the
/// problem.
Templates parse(std::span<const std::string_view> texts);

}  // namespace kx::msgtemplate

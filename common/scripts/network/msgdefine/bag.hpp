/*
 * Keeps the client's copy of the bags up to date and carries the operations on their slots.
 * BagEntry is one shape for items, equipment and kung fu, and it travels in SC_SyncItemInfo alone.
 * The responses to operations report the result and the gains, so the changed slots themselves
 * have to be taken from the next sync.
 */
#pragma once

/// Bags, items and equipment.
namespace kx::msgdefine {

// An entry's position is its address, so a partial sync must keep the bag and slot positions of
// what it sends. Slots are passed in two ways: CS_Compose lists the slots themselves, whereas
// equips in CS_ForgeEquip has a flag per slot, so [false, true, true] consumes the second and
// third. Inheriting and fusing give a bag type with each index, because the same index exists in
// more than one bag.
constexpr char kBag[] = R"(
// One slot. typeId: an `ItemId`, or in the kung-fu bag a `KongfuId`; slotIndex: for worn equipment, its `EquipPoint`.
BagEntry = {
  id, typeId, count, slotIndex, isNew: boolean, isLock: boolean, lv, exp,
  // Equipment: base and extra attributes.
  attrs: [AttrPair], addAttrs: [AttrPair],
  // Kung fu.
  breakTimes, breakSlots: [boolean], skillLv, powerLv, isBuffUp: boolean, damage, mp
}

// By `BagType`, then by slot. After the login, only the slots that have changed: see `host/client/sync.hpp`.
SC_SyncItemInfo [[BagEntry]]

// index: the slot; args: further arguments of the item's script; desIdx: the acupoint for a needle.
// Also puts on equipment and reads books. With the bagType Equip, it takes off what is worn: index is its `EquipPoint`.
CS_UseItem {bagType: BagType, index, count, args: any, desIdx: AcupointId}
// useType: the item's script; kongfuId: the kung fu learnt; addHeroList: the heroes gained.
SC_UseItemRet ResultAnswer + {
  bagType: BagType, typeId: ItemId, count, useType, kongfuId, addHeroList: [HeroId],
  price: PriceBlock(energy, money, point, rmb, yueli, item, getItem)
}

CS_LockItem {index}
SC_LockItemRet ResultAnswer + {isLock: boolean}
CS_SellItems [{idx: ItemSlot, count}]
SC_SellItemsRet {money}
CS_ExpandBag
SC_ExpandBagRet ResultAnswer

// Convert items into learning points, and into golden-copy points.
CS_ResolveItem [ItemSlot]
SC_ResolveItemRet ResultAnswer + {getNum, point}
CS_GoldenCopiesResolveItem [ItemSlot]
SC_GoldenCopiesResolveItemRet ResultAnswer + {point}

// Compose items from fragments, and needles of the next quality; cast needles from shards.
CS_Compose [ItemSlot]
SC_ComposeRet ResultAnswer + {price: PriceBlock(money, rmb, item, getItem)}
CS_Casting {classId: ItemType, count}
SC_CastingRet ResultAnswer + {price: PriceBlock(money, rmb, item, getItem)}

// idx is a slot of bagType. equips: by slot of the item bag, whether it is consumed; attrIdx: the position among the
// extra attributes.
CS_ForgeEquip {bagType: BagType, idx, equips: [boolean]}
SC_ForgeEquipRet ResultAnswer
CS_InheritEquip {srcBagType: BagType, srcIdx, descBagType: BagType, descIdx}
SC_InheritEquipRet ResultAnswer
CS_FusionEquip {srcBagType: BagType, srcIdx, descBagType: BagType, descIdx, attrIdx}
SC_FusionEquipRet ResultAnswer + {newIdx}
CS_FusionEquipBack {bagType: BagType, idx}
SC_FusionEquipBackRet ResultAnswer
)";

}  // namespace kx::msgdefine

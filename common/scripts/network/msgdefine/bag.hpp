#pragma once

/// Bags, items and equipment.
namespace kx::msgdefine {

constexpr char kBag[] = R"(
// One occupied slot. typeId: the item, or in the kung-fu bag the kung fu.
BagEntry = {
  id, typeId, count, slotIndex, isNew: boolean, isLock: boolean, lv, exp,
  // Equipment: base and extra attributes.
  attrs: [AttrPair], addAttrs: [AttrPair],
  // Kung fu.
  breakTimes, breakSlots: [boolean], skillLv, powerLv, isBuffUp: boolean, damage, mp
}

// By `BagType`, then by slot.
SC_SyncItemInfo [[BagEntry]]

// args: what the item's script wants besides; desIdx: the acupoint for a needle.
CS_UseItem {bagType, index, count, args: any, desIdx}
// kongfuId: the kung fu learnt; addHeroList: the heroes gained.
SC_UseItemRet ResultAnswer + {
  bagType, typeId, count, useType, kongfuId, addHeroList: [number],
  price: PriceBlock(energy, money, point, rmb, yueli, item, getItem)
}

CS_LockItem {index}
SC_LockItemRet ResultAnswer + {isLock: boolean}
CS_SellItems [{idx, count}]
SC_SellItemsRet {money}
CS_ExpandBag
SC_ExpandBagRet ResultAnswer

// Into learning points, and into golden-copy points.
CS_ResolveItem [number]
SC_ResolveItemRet ResultAnswer + {getNum, point}
CS_GoldenCopiesResolveItem [number]
SC_GoldenCopiesResolveItemRet ResultAnswer + {point}

// Fragments into what they make, needles into the next quality.
CS_Compose [number]
SC_ComposeRet ResultAnswer + {price: PriceBlock(money, rmb, item, getItem)}
CS_Casting {classId, count}
SC_CastingRet ResultAnswer + {price: PriceBlock(money, rmb, item, getItem)}

// equips: by slot, the equipment that is consumed.
CS_ForgeEquip {bagType, idx, equips: [boolean]}
SC_ForgeEquipRet ResultAnswer
CS_InheritEquip {srcBagType, srcIdx, descBagType, descIdx}
SC_InheritEquipRet ResultAnswer
CS_FusionEquip {srcBagType, srcIdx, descBagType, descIdx, attrIdx}
SC_FusionEquipRet ResultAnswer + {newIdx}
CS_FusionEquipBack {bagType, idx}
SC_FusionEquipBackRet ResultAnswer
)";

}  // namespace kx::msgdefine

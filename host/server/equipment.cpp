/*
 * Translates the equipment messages into calls of `forge`, `inherit`, `fuse` and `fuseBack`, which
 * hold the rules and give the outcome. The request structs are described with Boost.Describe, so
 * that their fields can be found by name, and each small function turns a request into the places
 * and numbers that the rule takes.
 */
#include "host/player/equipment.hpp"

#include "host/server/routines.hpp"

namespace kx::host {

namespace {

struct ForgeEquip : EquipPlace {
  // The keys are `double`, so a request can hold fractions or huge numbers, which `forgeEquip` has
  // to sort out.
  std::map<double, bool> equips{};  // by slot, whether it is consumed
};
BOOST_DESCRIBE_STRUCT(ForgeEquip, (EquipPlace), (equips))

struct InheritEquip {
  egame::BagType srcBagType = egame::BagType::Item;
  int srcIdx = 0;
  egame::BagType descBagType = egame::BagType::Item;
  int descIdx = 0;
};
BOOST_DESCRIBE_STRUCT(InheritEquip, (), (srcBagType, srcIdx, descBagType, descIdx))

struct FusionEquip : InheritEquip {
  int attrIdx = 0;
};
// The base is named here so that the four fields of `InheritEquip` are described for this request
// too.
BOOST_DESCRIBE_STRUCT(FusionEquip, (InheritEquip), (attrIdx))

}  // namespace

/// Slot 0, which is always empty, stands for numbers that no slot can have.
static Outcome forgeEquip(Player& player, const ForgeEquip& request) {
  constexpr double kMaxSlot = 1e6;
  std::set<int> consumed;
  for (const auto& [slot, isChosen] : request.equips)
    if (isChosen) consumed.insert(slot == std::clamp(std::floor(slot), 0.0, kMaxSlot) ? static_cast<int>(slot) : 0);
  return forge(player, request, consumed);
}

static Outcome inheritEquip(Player& player, const InheritEquip& request) {
  return inherit(player, {request.srcBagType, request.srcIdx}, {request.descBagType, request.descIdx});
}

static Outcome fusionEquip(Player& player, const FusionEquip& request) {
  return fuse(player, {request.srcBagType, request.srcIdx}, {request.descBagType, request.descIdx}, request.attrIdx);
}

void addEquipmentRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("CS_ForgeEquip", operation("SC_ForgeEquipRet", &forgeEquip));
  handler.registerMsgRoutine("CS_InheritEquip", operation("SC_InheritEquipRet", &inheritEquip));
  handler.registerMsgRoutine("CS_FusionEquip", operation("SC_FusionEquipRet", &fusionEquip));
  handler.registerMsgRoutine("CS_FusionEquipBack", operation("SC_FusionEquipBackRet", &fuseBack));
}

}  // namespace kx::host

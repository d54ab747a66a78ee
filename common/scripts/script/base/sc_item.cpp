/*
 * Looks up an item's parameters by name and carries a client's use request and its result. The
 * constructor numbers the names, and lookups turn that number into an index into the row's texts.
 * A choice is wrapped in a list and sent with the bag slot.
 */
#include "script/base/sc_item.hpp"

#include "base/log.hpp"
#include "platform/network.hpp"
#include "platform/screen.hpp"
#include "settings/Item/Item.hpp"

namespace kx::sc_item {

CScItem::CScItem(std::span<const char* const> params) {
  // Names must be distinct: a repeated one wouldn't advance the size and would shift the later
  // positions.
  for (const char* name : params) mParams.emplace(name, mParams.size() + 1);
}

std::optional<std::string_view> CScItem::getParam(int typeId, std::string_view param) const {
  const auto found = mParams.find(param);
  if (found == mParams.end()) {
    log::error("无效的物品%d参数：%s，物品逻辑填写错误，请联系策划~~~", typeId, param);
    return {};
  }
  return getParams(typeId)[found->second - 1];
}

const std::array<std::string, 10>& CScItem::getParams(int typeId) const { return settings::Item[typeId].params; }

int numberOf(const Value& sent) {
  const double* number = sent.number();
  // The bound keeps the cast within int, and NaN fails it; 2.5 gives 0.
  const bool isWhole = number != nullptr && std::abs(*number) < 1e9 && *number == std::floor(*number);
  return isWhole ? static_cast<int>(*number) : 0;
}

Value argsOf(const Value& choice) { return choice.isAbsent() ? record() : list({choice}); }

void CScItem::sendUseItem(int idx, int /*count*/, const Value& choice) const {
  send({{"bagType", code(egame::BagType::Item)}, {"index", idx}, {"args", argsOf(choice)}});
}

void CScItem::send(std::initializer_list<Record::Field> request) {
  hostService(&Services::gameServer).send("CS_UseItem", record(request));
}

void CScItem::onResult(int ret, const Value& info) const {
  const Record* values = info.record();
  // Anything but a record shows the text without arguments.
  hostService(&Services::screen).showOpResult(ret, values ? values->positions() : std::span<const Value>());
}

}  // namespace kx::sc_item

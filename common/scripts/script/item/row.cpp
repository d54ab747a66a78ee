#include "script/item/row.hpp"

#include "base/log.hpp"
#include "common_fun/player_text.hpp"

namespace kx::item {

std::optional<Keys> keysOf(const sc_item::CScItem& box, int typeId) {
  const auto key = box.getNumber(typeId, "NeedItemId");
  if (!key) return {};
  return Keys{static_cast<int>(*key), std::max(1, static_cast<int>(box.getNumber(typeId, "NeedItemNum").value_or(1)))};
}

const settings::PriceRow* packageOf(const sc_item::CScItem& box, int typeId) {
  const auto priceId = box.getNumber(typeId, "PriceId");
  if (!priceId) {
    log::error("物品%s的脚本参数1无值,请联系策划!", typeId);
    return nullptr;
  }
  const settings::PriceRow* package = settings::Price.find(static_cast<int>(*priceId));
  if (package == nullptr)
    log::error("物品%s的脚本参数1对应的奖励表(Price.csv)没有找到对应的奖励Id:%s,请联系策划!", typeId,
               numberText(*priceId));
  return package;
}

bool hasTitle(const sc_item::CScItem& item, int typeId, const common_fun::TitleRecord& record) {
  const auto titleId = item.getNumber(typeId, "TitleId");
  const auto titleLv = item.getNumber(typeId, "TitleLv");
  return !titleId || !titleLv || common_fun::getTitleLvById(record, static_cast<int>(*titleId)) >= *titleLv;
}

sc_item::Check checkNewName(const Value& name, bool isServer) {
  const std::string* text = name.text();
  const common_fun::TextCheck check = common_fun::checkName(text == nullptr ? std::string() : *text, isServer);
  if (check.value.isAbsent()) return {check.result};
  return {check.result, {check.value}};
}

}  // namespace kx::item

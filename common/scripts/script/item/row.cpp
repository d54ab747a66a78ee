/*
 * Answers questions about boxes, titles and names purely from the values passed in, so that client
 * and server scripts can apply the same rules to their own copies of the data.
 */
#include "script/item/row.hpp"

#include "base/log.hpp"
#include "common_fun/player_text.hpp"

namespace kx::item {

// A box that names a key item but gives no count, or a count below 1, still needs one key, so a
// non-zero result can be used as a divisor.
int keysFor(const settings::BoxParams& box) { return box.NeedItemId ? std::max(1, box.NeedItemNum.value_or(1)) : 0; }

const settings::PriceRow* packageOf(const settings::BoxParams& box, int typeId) {
  if (!box.PriceId) {
    log::error("物品%s的脚本参数1无值,请联系策划!", typeId);
    return nullptr;
  }
  const settings::PriceRow* package = settings::Price.find(*box.PriceId);
  if (package == nullptr)
    log::error("物品%s的脚本参数1对应的奖励表(Price.csv)没有找到对应的奖励Id:%s,请联系策划!", typeId, box.PriceId->id);
  return package;
}

bool hasTitle(const settings::TitleParams& title, const common_fun::TitleRecord& record) {
  return common_fun::getTitleLvById(record, title.TitleId) >= title.TitleLv;
}

sc_item::Check checkNewName(const Value& name, bool isServer) {
  const std::string* text = name.text();
  const common_fun::TextCheck check = common_fun::checkName(text == nullptr ? std::string() : *text, isServer);
  if (check.value.isAbsent()) return {check.result};
  return {check.result, {check.value}};
}

}  // namespace kx::item

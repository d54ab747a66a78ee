#include "script/base/sc_item.hpp"

#include "base/log.hpp"
#include "settings/Item/Item.hpp"

namespace kx::sc_item {

CScItem::CScItem(std::initializer_list<const char*> params) {
  for (const char* name : params) mParams.emplace(name, mParams.size() + 1);
}

std::optional<std::string_view> CScItem::getParam(int typeId, std::string_view param) const {
  const auto found = mParams.find(param);
  if (found == mParams.end()) {
    log::error("无效的物品%d参数：%s，物品逻辑填写错误，请联系策划~~~", typeId, param);
    return {};
  }
  return settings::Item[typeId].params[found->second - 1];
}

}  // namespace kx::sc_item

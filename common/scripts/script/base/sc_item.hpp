#pragma once

#include "base/loop.hpp"

/// Item-use scripts. A row of `Item` names the script that its items act through, and the parameters that the script reads;
/// one script serves every row that names it and keeps nothing of a use.
namespace kx::sc_item {

class CScItem : public Class<CScItem> {
 public:
  /// The parameters by name, from position 1 on.
  explicit CScItem(std::initializer_list<const char*> params = {});

  /// The text of an item's parameter, empty where it isn't set. Nothing, with an error line, for a name that the script
  /// doesn't know.
  std::optional<std::string_view> getParam(int typeId, std::string_view param) const;

 protected:
  std::map<std::string, int, std::less<>> mParams;
  KX_FIELDS(CScItem, mParams)
};

}  // namespace kx::sc_item

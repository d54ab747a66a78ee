#include "script/base/sc_item.hpp"
#include "script/files.hpp"

namespace kx::item {

/// What fills a slot of a kung fu's next break. Both sides work out from its parameters what it adds to the kung fu.
ObjectRef break_material(int) {
  return std::make_shared<sc_item::CScItem>(std::initializer_list<const char*>{"addType", "value"});
}

}  // namespace kx::item

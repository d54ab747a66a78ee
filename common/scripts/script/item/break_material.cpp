#include "script/base/sc_item.hpp"
#include "script/files.hpp"

namespace kx::item {

using sc_item::Check;

/// What fills a slot of a kung fu's next break. Both sides work out from its parameters what it adds to the kung fu; it
/// can't be used from the bag.
class CScItem004 : public sc_item::CScItem {
 public:
  CScItem004() : CScItem({"addType", "value"}) {}

  Check isCanUse(int, const Value&) const override { return {eopr::ItemCanNotUse}; }
  Check isCanUse(int, const platform::Player&, const Value&) const override { return {eopr::ItemCanNotUse}; }
  sc_item::Used useItem(platform::Player&, int, const Value&) const override { return {eopr::ItemCanNotUse}; }
};

ObjectRef break_material(int) { return std::make_shared<CScItem004>(); }

}  // namespace kx::item

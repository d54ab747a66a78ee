#include "script/base/numbered.hpp"
#include "script/base/sc_item.hpp"

namespace kx::item::break_material {

using sc_item::Check;

/// Fills a slot of a kung fu's next break. `getKongfuInfo` applies its parameters; the item can't be used from the bag.
class CScItem004 : public Numbered<CScItem004, sc_item::With<settings::BreakParams>> {
 public:
  Check isCanUse(int, const Value&) const override { return {eopr::ItemCanNotUse}; }
  Check isCanUse(int, const platform::Player&, const Value&) const override { return {eopr::ItemCanNotUse}; }
  sc_item::Used useItem(platform::Player&, int, const Value&) const override { return {eopr::ItemCanNotUse}; }
};

}  // namespace kx::item::break_material

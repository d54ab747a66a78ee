/*
 * Checks the attribute codes of a row against the enum that its type selects, and passes a sect on
 * to be looked up as a reference.
 */
#include "settings/Kongfu/Plaster.hpp"

#include "settings/params.hpp"

namespace kx::settings {

using namespace egame;

/// Whether `attrOne` and `attrTwo` are valid codes for the type. A sect is checked as a reference.
static bool hasCodes(const PlasterRow& row) {
  switch (row.bufferType) {
    using enum BufferPlasterType;
    // 0 is accepted here besides the codes of `PlayerAttr`.
    case Attr: return row.attrOne == 0 || codeOf<PlayerAttr>(row.attrOne);
    case StateDef:
    case StateAttk: return codeOf<SkillEffectState>(row.attrOne).has_value();
    // attrOne holds the sect here, so the code is in attrTwo, whose default of -1 stands for a
    // missing one.
    case ExMenpai: return codeOf<PlasterMenpaiAttr>(row.attrTwo).has_value();
    case Damage: return codeOf<PlasterDamage>(row.attrOne).has_value();
    default: return codeOf<KongfuAttrType>(row.attrOne).has_value();
  }
}

void PlasterRow::complete() const {
  checkFormat(desc.shown, {1.5});
  if (!hasCodes(*this)) convert::wrongValue("attrOne or attrTwo is no valid code for this bufferType");
}

void PlasterRow::eachReference(const CheckReference& check) const {
  if (bufferType == BufferPlasterType::ExMenpai) check("attrOne", "MenPai", attrOne);
}

}  // namespace kx::settings

/*
 * Checks the kung fu of the sects: complete() looks at a row by itself, finish() at its
 * prerequisite among the sect's other rows.
 */
#include "settings/Player/MenPaiKongfu.hpp"

#include "settings/Kongfu/Art.hpp"

namespace kx::settings {

void MenPaiKongfuRow::complete() {
  if (befKongufId.has_value() != befKongufLv.has_value())
    convert::wrongValue("befKongufId and befKongufLv must be set together");
  if (kongfuName.empty()) kongfuName = Text(Art[kongfuId].title);
}

void MenPaiKongfuRow::finish(const std::vector<MenPaiKongfuRow>& rows) {
  for (const MenPaiKongfuRow& row : rows) {
    const auto isBefore = [&](const MenPaiKongfuRow& other) {
      return other.class_ == row.class_ && other.position < row.position && other.kongfuId == *row.befKongufId;
    };
    // befKongufId is tested first because isBefore dereferences it. A prerequisite in a later
    // position, or in another sect, doesn't count.
    if (row.befKongufId && std::ranges::none_of(rows, isBefore))
      throw RowError(MenPaiKongfu, row, "befKongufId must be a kung fu that the sect teaches before this one");
  }
}

}  // namespace kx::settings

/*
 * Lets a figure that depends on quality be written as one number, which then holds for all six
 * qualities, or as exactly six numbers.
 */
#include "settings/Item/ItemForge.hpp"

namespace kx::settings {

ByQuality ByQuality::fromValue(const Value& value) {
  ByQuality made;
  if (value.number() != nullptr) {
    made.figures.fill(kx::fromValue<int>(value));
    return made;
  }
  if (convert::recordOf(value).length() != made.figures.size())
    convert::wrongValue("a number is wanted, or one for each of the 6 qualities");
  made.figures = kx::fromValue<std::array<int, 6>>(value);
  return made;
}

}  // namespace kx::settings

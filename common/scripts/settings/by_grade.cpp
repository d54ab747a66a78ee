#include "settings/by_grade.hpp"

#include "settings/row_reader.hpp"

namespace kx::settings {

ByGrade ByGrade::from(const Json& json) {
  ByGrade made;
  if (isNumber(json)) {
    int all = 0;
    read(json, all);
    made.figures.fill(all);
    return made;
  }
  if (!isList(json) || sizeOf(json) != made.figures.size())
    convert::wrongValue("a number is wanted, or one for each of the 6 grades");
  read(json, made.figures);
  return made;
}

}  // namespace kx::settings

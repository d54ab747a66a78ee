/*
 * Reads a figure for each grade: a lone 5 fills all six places, while a list must have exactly six
 * numbers.
 */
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
  if (!isList(json) || sizeOf(json) != made.figures.size()) convert::wrongValue("expected one number, or a list of 6");
  read(json, made.figures);
  return made;
}

}  // namespace kx::settings

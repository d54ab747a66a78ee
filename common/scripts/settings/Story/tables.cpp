/*
 * Lists the story's tables, wrapped for loading and dumping without their row types.
 */
#include "settings/any_table.hpp"

#include "settings/Story/Chapter.hpp"
#include "settings/Story/Drama.hpp"
#include "settings/Story/Mark.hpp"

namespace kx::settings {

Tables storyTables() { return listOf(Chapter, ChapterCL, Mark, Drama); }

}  // namespace kx::settings

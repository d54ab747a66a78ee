#include "settings/any_table.hpp"

#include "settings/Story/Chapter.hpp"

namespace kx::settings {

Tables storyTables() { return listOf(Chapter); }

}  // namespace kx::settings

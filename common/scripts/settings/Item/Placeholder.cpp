/*
 * Generates the items that stand for possible rewards, for six tiers. Each tier has equipment and
 * weapons in six colours, and five kinds of book fragments. Ids follow from tier and position,
 * which keeps the groups apart: 200 to 235 for equipment, 300 to 335 for weapons and 400 to 429
 * for fragments.
 */
#include "settings/Item/Placeholder.hpp"

#include "settings/Item/Item.hpp"

#include <fmt/core.h>

namespace kx::settings {

using namespace egame;

static ItemRow placeholderOf(int id, int tier, const char* icon, const std::string& name) {
  ItemRow item;
  item.id = id;
  item.name = Text(name);
  item.desc = Text("有机会获得" + name + "。");
  item.class_ = ItemType::Prop;
  item.quality = static_cast<Quality>(tier);
  item.icon = icon;
  item.source = "成长之路";
  return item;
}

void addPlaceholders(std::vector<ItemRow>& items) {
  constexpr std::array colours{"白色", "绿色", "蓝色", "紫色", "金色", "红色"};
  constexpr std::array kinds{"拳法", "剑法", "刀法", "奇门", ""};
  constexpr const char* box = "images/icon/prop/95401010.png";
  for (int tier = 1; tier <= 6; ++tier) {
    for (int at = 0; at < 6; ++at) {
      // The third colour of tier 2 has place 8, hence the ids 208 and 308.
      const int place = 6 * (tier - 1) + at;
      const std::string what = fmt::format("{}阶{}", tierWord(tier), colours[at]);
      items.push_back(placeholderOf(200 + place, tier, box, what + "装备"));
      items.push_back(placeholderOf(300 + place, tier, box, what + "兵器"));
    }
    // The highest tier has a word of its own instead of a numeral.
    const std::string books = tier == 6 ? "绝学" : fmt::format("{}阶", tierWord(tier));
    for (int at = 0; at < 5; ++at)
      items.push_back(placeholderOf(400 + 5 * (tier - 1) + at, tier, "images/icon/broken/brokenicon_00.png",
                                    books + kinds[at] + "残本"));
  }
}

}  // namespace kx::settings

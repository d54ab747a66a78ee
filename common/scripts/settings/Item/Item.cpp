#include "settings/Item/Item.hpp"

#include "base/format.hpp"
#include "settings/Kongfu/Art.hpp"

namespace kx::settings {

/// A book bears the title of its kung fu. One that keeps it a secret has a name of its own and tells the title in its
/// description.
static void completeBook(ItemRow& book) {
  const ArtRow& art = Art[*book.kongfuId];
  if (book.name.empty())
    book.name = art.title;
  else if (book.desc.empty())
    book.desc = Text(art.title);
  book.quality = art.quality;
  book.kongfuType = art.attrType;
}

/// The names of fragments, and where fragments and props come from, are shown as they are written.
void ItemRow::complete() {
  using enum egame::ItemType;
  if (kongfuId) completeBook(*this);
  if (class_ != Broken) name = Text(name).shown;
  if (class_ != Broken && class_ != Prop) source = Text(source).shown;
}

/// A fragment of a book bears its title too. Its description can leave the title and the number that is needed to us:
/// "《%s》秘籍的残本；\n集齐【%s】本可合成完整的秘籍".
void ItemRow::finish(std::vector<ItemRow>& rows) {
  for (ItemRow& fragment : rows) {
    if (fragment.class_ != egame::ItemType::Broken || !fragment.produceId) continue;
    const auto book = std::ranges::lower_bound(rows, fragment.produceId->id, {}, &ItemRow::id);
    if (book == rows.end() || book->id != *fragment.produceId || !book->kongfuId) continue;
    const std::string& title = Art[*book->kongfuId].title;
    if (fragment.name.empty()) fragment.name = title;
    fragment.desc.shown = fillIn(fragment.desc.shown, Text(title).shown, fragment.needNum.value_or(0));
  }
}

}  // namespace kx::settings

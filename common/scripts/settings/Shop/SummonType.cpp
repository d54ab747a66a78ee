/*
 * Validates the kinds of summons and the book packages that they rely on. complete() checks a
 * single row for its price, free draws and time window, and puts the title of the featured kung fu
 * into the description. finish() leaves the rows alone and checks the Price table instead, one
 * package per quality, so errors there name a row of Price.
 */
#include "settings/Shop/SummonType.hpp"

#include "global/GameSet.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Kongfu/Art.hpp"
#include "settings/Scene/Price.hpp"
#include "settings/placeholders.hpp"
#include "settings/window.hpp"

#include <fmt/core.h>

namespace kx::settings {

using global::GameSet;

void SummonTypeRow::complete() {
  typeId = id;
  const bool isForSilver = oneMoney && tenMoney, isForGold = oneRmb && tenRmb;
  // Exactly one currency must be complete and the other entirely absent: oneMoney and tenMoney
  // together with oneRmb fail as well.
  if (isForSilver == isForGold || (isForSilver ? oneRmb || tenRmb : oneMoney || tenMoney))
    convert::wrongValue("set oneMoney and tenMoney, or oneRmb and tenRmb");
  if (freeTimes > 0 && freeType == 0) convert::wrongValue("freeTimes needs freeType");
  // Ids start at 1, so a list of three books covers the ids 1 to 3.
  if (freeTimes > 0 && id > static_cast<int>(GameSet::SummonWuxue.size()))
    convert::wrongValue("freeTimes needs a first book in GameSet::SummonWuxue");
  if (id > static_cast<int>(GameSet::SummonPseudoRandomLimit.pseudoRandom.size()))
    convert::wrongValue("GameSet::SummonPseudoRandomLimit.pseudoRandom has no entry for this kind");
  checkWindow(startTime, endTime.value_or(kLatestTime));
  if (kongfuId.empty()) return;
  // Only the first featured kung fu is looked up and named in the description.
  const int featured = kongfuId.front();
  if (std::ranges::find(Item, featured, &ItemRow::kongfuId) == Item.end())
    convert::wrongValue(fmt::format("no book in Item teaches kung fu {}", featured));
  fill(desc, Text(Art[featured].title).shown);
}

/// Summons and blank books promise a quality, so a book has to move when its kung fu gets another one.
static void checkQuality(const PriceRow& books, egame::Quality quality) {
  for (const PriceItem& entry : books.itemInfo.rateInfo)
    if (const ItemRow* book = Item.find(entry.id); book != nullptr && book->kongfuId && book->quality != quality)
      throw RowError(Price, books,
                     fmt::format("itemInfo: the quality of book {} is {}: move it to row {}", book->id,
                                 codeName(book->quality), bookPackage(book->quality)));
}

void SummonTypeRow::finish(const std::vector<SummonTypeRow>&) {
  for (int quality = code(egame::Quality::White); quality <= code(egame::Quality::Red); ++quality) {
    const PriceRow& books = Price[bookPackage(egame::Quality(quality))];
    // Each condition excludes a draw without an item: a chance below 1000 per mille, an empty
    // pool, or a weight for zero draws.
    const bool isSure =
        books.itemRate == 1000 && !books.itemInfo.rateInfo.empty() && !books.numRate.rateInfo.contains(0);
    if (!isSure) throw RowError(Price, books, "summons need an item from every draw of this package");
    checkQuality(books, egame::Quality(quality));
  }
}

}  // namespace kx::settings

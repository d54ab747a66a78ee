/*
 * Compiles text patterns such as "%a+%d*" and finds their matches in a text, byte by byte.
 * PatternReader turns the source into a list of items, each with a set of accepted bytes and a
 * repeat mode, or a pair of characters for a balanced item. PatternSearch fills its table in the
 * constructor; next() then picks the first matching start and walks forward through the items to
 * find the end. Pattern::find() skips the table for a source without special characters.
 */
#include "base/pattern.hpp"

#include "base/error.hpp"

#include <algorithm>
#include <cstring>

namespace kx {

// A char can be negative, and converted directly it would become a huge index into the bitset.
static std::size_t byteOf(char c) { return static_cast<unsigned char>(c); }

// The ranges are fixed ASCII ones, independent of the locale. An unknown letter gives false for
// every byte, by which readEscaped() recognises it.
static bool isInClass(int c, char letter) {
  const bool lower = c >= 'a' && c <= 'z';
  const bool upper = c >= 'A' && c <= 'Z';
  const bool digit = c >= '0' && c <= '9';
  switch (letter) {
    case 'a': return lower || upper;
    case 'd': return digit;
    case 'l': return lower;
    case 'u': return upper;
    case 's': return c == ' ' || (c >= '\t' && c <= '\r');
    case 'w': return lower || upper || digit;
    case 'p': return c > ' ' && c < 127 && !(lower || upper || digit);
    case 'c': return c < ' ' || c == 127;
    case 'x': return digit || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F');
    default: return false;
  }
}

// Consumes the source from the front. Round brackets must pair up but produce no item, so "(%a+)"
// gives the same items as "%a+".
class PatternReader {
 public:
  PatternReader(std::string_view source, Pattern& into) : mLeft(source), mInto(into) {}

  void read() {
    mInto.mFromStart = skip('^');
    while (!mLeft.empty()) readItem();
    if (mOpen != 0) throw Error("missing )");
  }

 private:
  using Bytes = std::bitset<256>;
  using Repeat = Pattern::Repeat;

  bool skip(char c) {
    if (!mLeft.starts_with(c)) return false;
    mLeft.remove_prefix(1);
    return true;
  }

  char next(const char* problemAtEnd) {
    if (mLeft.empty()) throw Error(problemAtEnd);
    const char c = mLeft.front();
    mLeft.remove_prefix(1);
    return c;
  }

  void readItem() {
    // Only a "$" at the very end is an anchor. Elsewhere it is read as an ordinary byte, as is a
    // "^" after the start.
    if (mLeft == "$") {
      mInto.mToEnd = skip('$');
    } else if (skip('(')) {
      ++mOpen;
    } else if (skip(')')) {
      if (mOpen-- == 0) throw Error("unexpected )");
    } else if (mLeft.starts_with("%b")) {
      mLeft.remove_prefix(2);
      const char open = next("%b needs two characters");
      mInto.mItems.push_back({{}, Repeat::Balanced, open, next("%b needs two characters")});
    } else {
      addRepeated(readBytes());
    }
  }

  void addRepeated(const Bytes& bytes) {
    auto& items = mInto.mItems;
    // "a+" is stored as "a" followed by "a*", so the search needs no mode of its own for it.
    if (skip('+')) {
      items.push_back({bytes});
      items.push_back({bytes, Repeat::Many});
    } else {
      items.push_back({bytes, skip('*')   ? Repeat::Many
                              : skip('-') ? Repeat::Few
                              : skip('?') ? Repeat::Maybe
                                          : Repeat::Once});
    }
  }

  Bytes readBytes() {
    const char c = next("");
    if (c == '%') return readEscaped();
    if (c == '[') return readSet();
    return c == '.' ? ~Bytes() : Bytes().set(byteOf(c));
  }

  Bytes readEscaped() {
    const char c = next("a character is missing after the last %");
    if (!isInClass(c, 'w')) return Bytes().set(byteOf(c));
    // Setting this bit makes a letter lower case and leaves a digit as it is, so "%1" ends as an
    // unknown class.
    const char letter = static_cast<char>(c | 0x20);
    Bytes bytes;
    for (int byte = 0; byte < 256; ++byte) bytes[static_cast<std::size_t>(byte)] = isInClass(byte, letter);
    // Tested before the complement is taken; otherwise an unknown capital such as "%Z" would
    // accept every byte.
    if (bytes.none()) throw Error(std::string("unknown character class %") + c);
    return c == letter ? bytes : ~bytes;
  }

  /// A "]" in the first position, or a "-" in the first or last, is a member of the set.
  Bytes readSet() {
    constexpr const char* kOpen = "missing ]";
    const bool outside = skip('^');
    Bytes bytes;
    do {
      const char first = next(kOpen);
      if (first == '%') {
        // A class can't begin a range: "[%a-z]" holds the letters and a "-".
        bytes |= readEscaped();
      } else if (mLeft.size() > 1 && mLeft[0] == '-' && mLeft[1] != ']') {
        skip('-');
        const std::size_t last = byteOf(next(kOpen));
        // The counter is wider than a byte, so the loop also ends if `last` is 255. A reversed
        // range such as "f-a" adds nothing.
        for (std::size_t byte = byteOf(first); byte <= last; ++byte) bytes.set(byte);
      } else {
        bytes.set(byteOf(first));
      }
      if (mLeft.empty()) throw Error(kOpen);
    } while (!skip(']'));
    return outside ? ~bytes : bytes;
  }

  std::string_view mLeft;
  Pattern& mInto;
  int mOpen = 0;
};

/// Matches without backtracking, by dynamic programming: a table holds for each item and each position in the text
/// whether the rest of the pattern matches there. It is filled from the last item to the first.
class PatternSearch {
 public:
  PatternSearch(const Pattern& pattern, std::string_view text)
      : mPattern(pattern), mText(text), mWidth(text.size() + 1) {
    constexpr std::size_t kMostPlaces = 1 << 24;
    const std::size_t items = pattern.mItems.size();
    // Divides instead of multiplying, which could overflow. With 3 items the table has 4 rows, so
    // up to 4194304 positions are allowed.
    if (mWidth > kMostPlaces / (items + 1)) throw Error("the text is too long for this pattern");
    mMatches.resize((items + 1) * mWidth);
    // The row behind the last item stands for an empty rest: it matches everywhere, or after a "$"
    // only at the end of the text.
    std::fill(from(items) + (pattern.mToEnd ? text.size() : 0), from(items) + mWidth, true);
    for (std::size_t item = items; item-- != 0;) {
      fill(item);
      // The rows not yet filled are still zero from resize(), so next() finds no match in row 0.
      if (std::memchr(from(item), true, mWidth) == nullptr) return;  // then no earlier item matches either
    }
  }

  std::optional<Pattern::Match> next(std::size_t begin) {
    if (begin >= mWidth || (mPattern.mFromStart && begin != 0)) return {};
    // Cells hold exactly 0 or 1, which lets memchr() find the first true one. An anchored pattern
    // looks at position 0 alone.
    const void* found = std::memchr(from(0) + begin, true, mPattern.mFromStart ? 1 : mWidth - begin);
    if (found == nullptr) return {};
    begin = static_cast<std::size_t>(static_cast<const char*>(found) - from(0));
    std::size_t end = begin;
    for (std::size_t item = 0; item < mPattern.mItems.size(); ++item) end = endOf(item, end);
    return Pattern::Match{begin, end};
  }

 private:
  using Repeat = Pattern::Repeat;

  char* from(std::size_t item) { return mMatches.data() + item * mWidth; }
  // False at the end of the text, so that callers, which test it first, never read a cell beyond
  // the row.
  bool takes(const Pattern::Item& item, std::size_t place) const {
    return place < mText.size() && item.bytes[byteOf(mText[place])];
  }

  void fill(std::size_t number) {
    const Pattern::Item& item = mPattern.mItems[number];
    if (item.repeat == Repeat::Balanced) return fillBalanced(number);
    char* here = from(number);
    const char* rest = from(number + 1);
    // Goes from right to left because Many and Few read their own row at place + 1. For "a*b" in
    // "aab", the row of "b" is 0 0 1 0 and the row of "a*" becomes 1 1 1 0. Both modes get the
    // same row and differ only in endOf().
    for (std::size_t place = mWidth; place-- != 0;) {
      const char* behind = item.repeat == Repeat::Many || item.repeat == Repeat::Few ? here : rest;
      here[place] = (takes(item, place) && behind[place + 1]) || (item.repeat != Repeat::Once && rest[place]);
    }
  }

  void fillBalanced(std::size_t number) {
    const Pattern::Item& item = mPattern.mItems[number];
    std::vector<std::size_t> open;
    for (std::size_t place = 0; place < mText.size(); ++place) {
      // The closing character is tested first: if both are the same, as in %b"", a quote ends the
      // previous pair and may then open the next. Openings that are never closed keep their zero,
      // so "%b()" in "(a(b)" matches from 2.
      if (mText[place] == item.close && !open.empty()) {
        from(number)[open.back()] = from(number + 1)[place + 1];
        open.pop_back();
      }
      if (mText[place] == item.open) open.push_back(place);
    }
  }

  /// The end of an item that begins at `place`, where the rest of the pattern is known to match.
  std::size_t endOf(std::size_t number, std::size_t place) {
    const Pattern::Item& item = mPattern.mItems[number];
    const char* rest = from(number + 1);
    switch (item.repeat) {
      case Repeat::Once: return place + 1;
      case Repeat::Maybe: return takes(item, place) && rest[place + 1] ? place + 1 : place;
      case Repeat::Few:
        while (!rest[place]) ++place;
        return place;
      case Repeat::Many: {
        std::size_t end = place;
        // Scans the whole run and keeps the last end that leaves a match for the rest. For "a*a"
        // in "aaa", the first item ends at 2, which leaves the last "a" for the second.
        for (; takes(item, place); ++place)
          if (rest[place + 1]) end = place + 1;
        return end;
      }
      case Repeat::Balanced:
        for (int depth = 1; depth != 0;) {
          ++place;
          if (mText[place] == item.close)
            --depth;
          else if (mText[place] == item.open)
            ++depth;
        }
        return place + 1;
    }
    return place;
  }

  const Pattern& mPattern;
  std::string_view mText;
  std::size_t mWidth;  // the number of positions in the text, including its end
  std::vector<char> mMatches;
};

bool Pattern::isPlain(std::string_view text) { return text.find_first_of("^$()%.[]*+-?") == std::string_view::npos; }

Pattern::Pattern(std::string_view source) {
  if (isPlain(source)) mPlain = source;
  // Needed for a plain source too, because findAll() always searches with the items.
  PatternReader(source, *this).read();
}

std::optional<Pattern::Match> Pattern::find(std::string_view text, std::size_t from) const {
  if (from > text.size() || (mFromStart && from != 0)) return {};
  if (mPlain) {
    const std::size_t begin = text.find(*mPlain, from);
    if (begin == std::string_view::npos) return {};
    return Match{begin, begin + mPlain->size()};
  }
  // The table covers only the text after `from`, which saves work but gives relative positions:
  // with `from` 5, a match at 0 to 2 is returned as 5 to 7.
  auto match = PatternSearch(*this, text.substr(from)).next(0);
  if (match) match = Match{match->begin + from, match->end + from};
  return match;
}

std::vector<Pattern::Match> Pattern::findAll(std::string_view text) const {
  std::vector<Match> all;
  PatternSearch search(*this, text);
  std::size_t from = 0;
  while (const auto match = search.next(from)) {
    all.push_back(*match);
    // Moves on by at least one, or an empty match would repeat for ever. "a*" in "baa" gives 0 to
    // 0, 1 to 3 and 3 to 3, and then stops as 4 is beyond the last position.
    from = std::max(match->end, match->begin + 1);
  }
  return all;
}

}  // namespace kx

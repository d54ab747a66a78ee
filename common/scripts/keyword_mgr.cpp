#include "keyword_mgr.hpp"

#include "base/error.hpp"
#include "base/layer.hpp"
#include "base/log.hpp"
#include "base/pattern.hpp"
#include "base/simplified.hpp"
#include "base/text.hpp"
#include "settings/Host/FilterWord.hpp"

#include <boost/unordered/unordered_flat_map.hpp>

#include <algorithm>
#include <map>
#include <tuple>

namespace kx::keyword_mgr {

using settings::FilterWordRow;

/// The characters as plain words are compared: simplified, small letters, of the usual width.
static std::u32string fold(std::string_view text) {
  std::u32string folded;
  folded.reserve(text.size());
  while (!text.empty()) {
    const auto [bytes, number] = takeCharacterOrByte(text);
    char32_t character = number.value_or(0x110000 + static_cast<unsigned char>(bytes.front()));  // behind them all
    if (character >= U'！' && character <= U'～') character -= U'！' - U'!';
    if (character >= U'A' && character <= U'Z') character += U'a' - U'A';
    folded += simplified(character);
  }
  return folded;
}

static bool isLatin(char32_t folded) {
  return (folded >= U'a' && folded <= U'z') || (folded >= U'À' && folded <= U'ɏ');
}

/// Looks for many plain words at once, in folded texts. The beginnings of the words form a tree.
class PlainWords {
 public:
  static constexpr std::uint32_t kNone = ~std::uint32_t{0};

  struct Word {
    std::string listed;
    std::u32string folded;
    bool standsAlone;
  };

  /// Takes those of the words that are plain.
  explicit PlainWords(const std::vector<FilterWordRow>& rows) {
    std::size_t longest = 0;
    for (const FilterWordRow& row : rows) {
      if (!Pattern::isPlain(row.word)) continue;
      mWords.push_back({row.word, fold(row.word), row.standsAlone});
      longest = std::max(longest, mWords.back().folded.size());
    }
    std::vector<std::uint32_t> nodes(mWords.size());  // how far the words have grown
    for (std::size_t size = 0; size <= longest; ++size)
      for (std::uint32_t word = 0; word < mWords.size(); ++word) {
        const std::u32string& folded = mWords[word].folded;
        if (folded.size() < size) continue;
        if (size != 0) nodes[word] = grow(nodes[word], folded[size - 1]);
        Node& node = mNodes[nodes[word]];
        if (folded.size() == size && node.word == kNone) node.word = word;
      }
  }

  const Word& operator[](std::uint32_t word) const { return mWords[word]; }

  /// The number of a word.
  std::uint32_t find(std::u32string_view word) const {
    std::uint32_t node = 0;
    for (const char32_t c : word)
      if (node = child(node, c); node == kNone) return kNone;
    return mNodes[node].word;
  }

  /// Calls `visit(word, end)` for each place at which a word ends, until it returns true. The empty word is left out.
  template <class Visit>
  void visit(std::u32string_view text, Visit visitor) const {
    std::uint32_t node = 0;
    for (std::size_t end = 1; end <= text.size(); ++end) {
      node = next(node, text[end - 1]);
      for (std::uint32_t at = node; at != 0; at = mNodes[at].shorterWord)
        if (mNodes[at].word != kNone && isMeant(mNodes[at].word, text, end) && visitor(mNodes[at].word, end)) return;
    }
  }

 private:
  /// A beginning of a word: while a text is read, the longest one that it ends in so far.
  struct Node {
    std::uint32_t word = kNone;     // the word that ends here
    std::uint32_t shorter = 0;      // the next shorter beginning that the text ends in as well
    std::uint32_t shorterWord = 0;  // the next shorter one that is a whole word
  };

  bool isMeant(std::uint32_t word, std::u32string_view text, std::size_t end) const {
    const std::size_t begin = end - mWords[word].folded.size();
    const bool isInWord = (begin > 0 && isLatin(text[begin - 1])) || (end < text.size() && isLatin(text[end]));
    return !mWords[word].standsAlone || !isInWord;
  }

  static std::uint64_t key(std::uint32_t node, char32_t c) { return std::uint64_t{node} << 32 | c; }

  /// The child of a node, which is added where there is none. All shorter beginnings are there already.
  std::uint32_t grow(std::uint32_t parent, char32_t c) {
    if (const std::uint32_t found = child(parent, c); found != kNone) return found;
    Node node;
    if (parent != 0) node.shorter = next(mNodes[parent].shorter, c);
    const Node& shorter = mNodes[node.shorter];
    node.shorterWord = shorter.word != kNone ? node.shorter : shorter.shorterWord;
    mNodes.push_back(node);
    return mChildren[key(parent, c)] = static_cast<std::uint32_t>(mNodes.size() - 1);
  }

  std::uint32_t child(std::uint32_t node, char32_t c) const {
    const auto found = mChildren.find(key(node, c));
    return found == mChildren.end() ? kNone : found->second;
  }

  std::uint32_t next(std::uint32_t node, char32_t c) const {
    for (;;) {
      if (const std::uint32_t found = child(node, c); found != kNone) return found;
      if (node == 0) return 0;
      node = mNodes[node].shorter;
    }
  }

  std::vector<Word> mWords;
  std::vector<Node> mNodes{Node{}};  // the first is the empty beginning
  boost::unordered_flat_map<std::uint64_t, std::uint32_t> mChildren;
  BOOST_DESCRIBE_CLASS(PlainWords, (), (), (), (mWords, mNodes, mChildren))
};

class WordList {
 public:
  explicit WordList(const std::vector<FilterWordRow>& rows);

  /// The text itself where it is listed; else, when `precise`, a listed word that is found anywhere in it, or nothing.
  const std::string* find(const std::string& text, bool precise) const;
  std::string mask(const std::string& text) const;

 private:
  struct PatternWord {
    std::string word;
    std::optional<Pattern> pattern;
    std::string problem;  // why the word is no pattern
  };

  std::string maskPlain(const std::string& text) const;

  PlainWords mPlain;
  std::vector<PatternWord> mPatterns;
  BOOST_DESCRIBE_CLASS(WordList, (), (), (), (mPlain, mPatterns))
};

WordList::WordList(const std::vector<FilterWordRow>& rows) : mPlain(rows) {
  for (const auto& [list, word, standsAlone] : rows) {
    if (Pattern::isPlain(word)) continue;
    PatternWord& added = mPatterns.emplace_back(word);
    try {
      added.pattern.emplace(word);
    } catch (const Error& error) {
      added.problem = error.what();
    }
  }
}

const std::string* WordList::find(const std::string& text, bool precise) const {
  const std::u32string folded = fold(text);
  const bool isPattern = std::ranges::find(mPatterns, text, &PatternWord::word) != mPatterns.end();
  if (isPattern || mPlain.find(folded) != PlainWords::kNone) return &text;
  if (!precise) return nullptr;

  std::uint32_t found = mPlain.find(U"");
  if (found == PlainWords::kNone)
    mPlain.visit(folded, [&](std::uint32_t word, std::size_t) {
      found = word;
      return true;
    });
  if (found != PlainWords::kNone) return &mPlain[found].listed;

  for (const auto& [word, pattern, problem] : mPatterns) {
    try {
      if (pattern && pattern->find(text)) return &word;
    } catch (const Error&) {
      // the text is too long for this pattern
    }
  }
  return nullptr;
}

struct Mask {
  std::size_t begin;
  std::size_t end;
  std::size_t stars;
};

static std::string cover(const std::string& text, const std::vector<Mask>& masks) {
  std::string covered;
  std::size_t done = 0;
  for (const auto& [begin, end, stars] : masks) {
    covered.append(text, done, begin - done).append(stars, '*');
    done = end;
  }
  return covered.append(text, done);
}

/// Gives what masking the words one after the other gives, long words first.
std::string WordList::maskPlain(const std::string& text) const {
  struct Place {
    std::size_t length;
    std::uint32_t word;
    std::size_t end;
  };
  std::vector<Place> places;
  mPlain.visit(fold(text), [&](std::uint32_t word, std::size_t end) {
    places.push_back({mPlain[word].folded.size(), word, end});
    return false;
  });
  if (places.empty()) return text;
  std::ranges::sort(places, [](const Place& a, const Place& b) {
    return std::tie(b.length, a.word, a.end) < std::tie(a.length, b.word, b.end);
  });

  std::vector<std::size_t> characters{0};  // where each begins, and the end
  for (std::string_view rest = text; !rest.empty();) {
    takeCharacterOrByte(rest);
    characters.push_back(text.size() - rest.size());
  }
  std::vector<Mask> masks;
  std::vector<bool> isMasked(characters.size());
  for (const auto& [length, word, end] : places) {
    const std::size_t begin = end - length;
    const auto first = isMasked.begin() + static_cast<std::ptrdiff_t>(begin);
    const auto last = isMasked.begin() + static_cast<std::ptrdiff_t>(end);
    if (std::find(first, last, true) != last) continue;
    std::fill(first, last, true);
    masks.push_back({characters[begin], characters[end], utf8Length(mPlain[word].listed)});
  }
  std::ranges::sort(masks, {}, &Mask::begin);
  return cover(text, masks);
}

/// In double quotes, with quotes and backslashes escaped.
static std::string inQuotes(std::string_view text) {
  std::string made = "\"";
  for (const char c : text) {
    if (c == '"' || c == '\\') made += '\\';
    made += c;
  }
  return made += '"';
}

std::string WordList::mask(const std::string& text) const {
  std::string masked = maskPlain(text);
  for (const auto& [word, pattern, problem] : mPatterns) {
    try {
      if (!pattern) throw Error(problem);
      std::vector<Mask> masks;
      for (const auto& [begin, end] : pattern->findAll(masked))
        if (begin != end) masks.push_back({begin, end, utf8Length(word)});
      masked = cover(masked, masks);
    } catch (const Error& error) {
      log::warn("过滤关键字失败，源串：%s 关键字：%s 结果：%s", inQuotes(masked), inQuotes(word), inQuotes(error.what()));
    }
  }
  return masked;
}

using Lists = std::map<egame::KeyWrodType, WordList>;

static Lists listsOfTable() {
  std::map<egame::KeyWrodType, std::vector<FilterWordRow>> words;
  for (const egame::KeyWrodType list : describedCodes(egame::KeyWrodType()).members)
    words[list];  // one without words filters nothing
  for (const FilterWordRow& row : settings::FilterWord) words[row.list].push_back(row);
  return Lists(words.begin(), words.end());
}

struct Filter {
  static constexpr bool kIsFoundAgain = true;
  Lists lists = listsOfTable();
};

/// Nothing, and an error line, for a list that doesn't exist.
static const WordList* findList(egame::KeyWrodType what) {
  const Lists& lists = state<Filter>().lists;
  if (const auto found = lists.find(what); found != lists.end()) return &found->second;
  log::error("非法的屏蔽类型：%d", code(what));
  return nullptr;
}

std::optional<std::string> isFilterWord(egame::KeyWrodType what, const std::string& word, bool precise) {
  const WordList* list = findList(what);
  const std::string* found = list ? list->find(word, precise) : &word;
  return found ? std::optional(*found) : std::nullopt;
}

std::optional<std::string> alterWord(egame::KeyWrodType what, const std::string& word) {
  const WordList* list = findList(what);
  return list ? std::optional(list->mask(word)) : std::nullopt;
}

}  // namespace kx::keyword_mgr

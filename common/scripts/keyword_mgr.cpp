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

/// Normalises a text for comparison: simplified characters, lower case, half width.
static std::u32string fold(std::string_view text) {
  std::u32string folded;
  folded.reserve(text.size());
  while (!text.empty()) {
    const auto [bytes, number] = takeCharacterOrByte(text);
    // A byte that isn't UTF-8 becomes a number beyond Unicode.
    char32_t character = number.value_or(0x110000 + static_cast<unsigned char>(bytes.front()));
    if (character >= U'！' && character <= U'～') character -= U'！' - U'!';
    if (character >= U'A' && character <= U'Z') character += U'a' - U'A';
    folded += simplified(character);
  }
  return folded;
}

static bool isLatin(char32_t folded) {
  return (folded >= U'a' && folded <= U'z') || (folded >= U'À' && folded <= U'ɏ');
}

/// Finds all plain words in a folded text in one pass: an Aho-Corasick automaton.
class PlainWords {
 public:
  static constexpr std::uint32_t kNone = ~std::uint32_t{0};

  struct Word {
    std::string listed;
    std::u32string folded;
    bool standsAlone;
  };

  /// Skips the words that are patterns.
  explicit PlainWords(const std::vector<FilterWordRow>& rows) {
    std::size_t longest = 0;
    for (const FilterWordRow& row : rows) {
      if (!Pattern::isPlain(row.word)) continue;
      mWords.push_back({row.word, fold(row.word), row.standsAlone});
      longest = std::max(longest, mWords.back().folded.size());
    }
    std::vector<std::uint32_t> nodes(mWords.size());  // each word's deepest node so far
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

  /// The index of a word, or `kNone`.
  std::uint32_t find(std::u32string_view word) const {
    std::uint32_t node = 0;
    for (const char32_t c : word)
      if (node = child(node, c); node == kNone) return kNone;
    return mNodes[node].word;
  }

  /// Calls `visitor(word, end)` for each match until it returns true. The empty word never matches.
  template <class Visit>
  void visit(std::u32string_view text, Visit visitor) const {
    std::uint32_t node = 0;
    for (std::size_t end = 1; end <= text.size(); ++end) {
      node = next(node, text[end - 1]);
      for (std::uint32_t at = node; at != 0; at = mNodes[at].wordSuffix)
        if (mNodes[at].word != kNone && isMatch(mNodes[at].word, text, end) && visitor(mNodes[at].word, end)) return;
    }
  }

 private:
  /// A prefix of a word. The automaton is always at the longest prefix that is a suffix of the text read so far.
  struct Node {
    std::uint32_t word = kNone;    // the word that ends here
    std::uint32_t suffix = 0;      // suffix link: the longest proper suffix that is a prefix too
    std::uint32_t wordSuffix = 0;  // dictionary suffix link: the longest such suffix that is a whole word
  };

  /// A word that must stand alone doesn't match inside a longer Latin word.
  bool isMatch(std::uint32_t word, std::u32string_view text, std::size_t end) const {
    const std::size_t begin = end - mWords[word].folded.size();
    const bool isInWord = (begin > 0 && isLatin(text[begin - 1])) || (end < text.size() && isLatin(text[end]));
    return !mWords[word].standsAlone || !isInWord;
  }

  static std::uint64_t key(std::uint32_t node, char32_t c) { return std::uint64_t{node} << 32 | c; }

  /// Finds or adds a child. All shorter prefixes must exist already, as the suffix links lead to them.
  std::uint32_t grow(std::uint32_t parent, char32_t c) {
    if (const std::uint32_t found = child(parent, c); found != kNone) return found;
    Node node;
    if (parent != 0) node.suffix = next(mNodes[parent].suffix, c);
    const Node& suffix = mNodes[node.suffix];
    node.wordSuffix = suffix.word != kNone ? node.suffix : suffix.wordSuffix;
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
      node = mNodes[node].suffix;
    }
  }

  std::vector<Word> mWords;
  std::vector<Node> mNodes{Node{}};  // the first is the root, the empty prefix
  boost::unordered_flat_map<std::uint64_t, std::uint32_t> mChildren;
  BOOST_DESCRIBE_CLASS(PlainWords, (), (), (), (mWords, mNodes, mChildren))
};

class WordList {
 public:
  explicit WordList(const std::vector<FilterWordRow>& rows);

  /// The text itself if it is listed; else, if `precise`, a listed word found anywhere in it; else null.
  const std::string* find(const std::string& text, bool precise) const;
  std::string mask(const std::string& text) const;

 private:
  struct PatternWord {
    std::string word;
    std::optional<Pattern> pattern;
    std::string problem;  // why the pattern is invalid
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

/// The result is that of masking the words one by one, the longest first.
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

  std::vector<std::size_t> characters{0};  // the byte offset of each character, and of the end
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

/// Adds double quotes, and escapes quotes and backslashes.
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
    words[list];  // a list without words exists, and filters nothing
  for (FilterWordRow row : settings::FilterWord) {
    row.word = withoutEmojiForms(std::move(row.word));
    words[row.list].push_back(std::move(row));
  }
  return Lists(words.begin(), words.end());
}

struct Filter {
  static constexpr bool kIsCache = true;
  Lists lists = listsOfTable();
};

/// Null for a list that doesn't exist, which is logged as an error.
static const WordList* findList(egame::KeyWrodType what) {
  const Lists& lists = state<Filter>().lists;
  if (const auto found = lists.find(what); found != lists.end()) return &found->second;
  log::error("非法的屏蔽类型：%d", code(what));
  return nullptr;
}

std::optional<std::string> isFilterWord(egame::KeyWrodType what, const std::string& word, bool precise) {
  const WordList* list = findList(what);
  const std::string text = withoutEmojiForms(word);
  const std::string* found = list ? list->find(text, precise) : &text;
  return found ? std::optional(*found) : std::nullopt;
}

std::optional<std::string> alterWord(egame::KeyWrodType what, const std::string& word) {
  const WordList* list = findList(what);
  if (list == nullptr) return {};
  const std::string text = withoutEmojiForms(word);
  std::string masked = list->mask(text);
  return masked == text ? word : masked;
}

}  // namespace kx::keyword_mgr

#include "keyword_mgr.hpp"

#include "base/error.hpp"
#include "base/layer.hpp"
#include "base/log.hpp"
#include "base/pattern.hpp"
#include "base/simplified.hpp"
#include "base/text.hpp"
#include "settings/Host/FilterWord.hpp"

#include <algorithm>
#include <map>
#include <memory>
#include <mutex>
#include <tuple>

namespace kx::keyword_mgr {

/// A text as plain words are compared: simplified, in small letters of the usual width.
struct Folded {
  std::string text;
  std::vector<std::size_t> places;  // where each byte, and the end, comes from

  explicit Folded(std::string_view source) {
    for (std::size_t at = 0; at < source.size();) {
      std::string_view bytes = source.substr(at, characterSize(source[at]));
      const auto character = characterOf(bytes);
      if (!character) bytes = source.substr(at, 1);
      add(bytes, character ? fold(*character) : 0, at);
      at += bytes.size();
    }
    places.push_back(source.size());
  }

 private:
  static char32_t fold(char32_t character) {
    if (character >= U'！' && character <= U'～') character -= U'！' - U'!';
    if (character >= U'A' && character <= U'Z') character += U'a' - U'A';
    return simplified(character);
  }

  /// Only ASCII and Chinese characters take the place of others.
  void add(std::string_view bytes, char32_t form, std::size_t from) {
    if (form != 0 && form < 0x80)
      text += static_cast<char>(form);
    else if (form >= 0x4e00 && form <= 0x9fff)
      text += {static_cast<char>(0xe0 | form >> 12), static_cast<char>(0x80 | (form >> 6 & 0x3f)),
               static_cast<char>(0x80 | (form & 0x3f))};
    else
      text += bytes;
    places.resize(text.size(), from);
  }
};

/// Looks for many plain words at once, byte by byte. The beginnings of the words form a tree, in which short ones stand
/// before long ones and the children of a node side by side; so what most texts touch lies close together.
class PlainWords {
 public:
  static constexpr std::uint32_t kNone = ~std::uint32_t{0};

  /// Takes those of the words that are plain. Texts are searched in their folded form.
  explicit PlainWords(const std::vector<std::string>& words) {
    std::map<std::string, std::string> listed;  // by folded form
    for (const std::string& word : words)
      if (Pattern::isPlain(word)) listed.emplace(Folded(word).text, word);
    for (auto& [folded, word] : listed) {
      mWords.push_back(folded);
      mListed.push_back(std::move(word));
    }
    std::vector<Branch> branches;
    add({}, {0, static_cast<std::uint32_t>(mWords.size()), 0}, branches);
    for (std::uint32_t node = 0; node < mNodes.size(); ++node) grow(node, branches);
    mNodes.push_back({.firstChild = static_cast<std::uint32_t>(mNodes.size())});
  }

  const std::string& operator[](std::uint32_t word) const { return mListed[word]; }
  std::size_t foldedSize(std::uint32_t word) const { return mWords[word].size(); }

  /// The number of a word.
  std::uint32_t find(std::string_view word) const {
    std::uint32_t node = 0;
    for (const char c : word)
      if (node = child(node, c); node == kNone) return kNone;
    return mNodes[node].word;
  }

  /// Calls `visit(word, end)` for each place at which a word ends, until it returns true. The empty word is left out.
  template <class Visit>
  void visit(std::string_view text, Visit visitor) const {
    std::uint32_t node = 0;
    for (std::size_t end = 1; end <= text.size(); ++end) {
      node = next(node, text[end - 1]);
      for (std::uint32_t at = node; at != 0; at = mNodes[at].shorterWord)
        if (mNodes[at].word != kNone && visitor(mNodes[at].word, end)) return;
    }
  }

 private:
  /// A beginning of a word: while a text is read, the longest one that it ends in so far.
  struct Node {
    std::uint32_t firstChild = 0;
    std::uint32_t word = kNone;     // the word that ends here
    std::uint32_t shorter = 0;      // the next shorter beginning that the text ends in as well
    std::uint32_t shorterWord = 0;  // the next shorter one that is a whole word
  };
  /// The words that share a beginning.
  struct Branch {
    std::uint32_t begin;
    std::uint32_t end;
    std::uint32_t size;  // of the beginning
  };

  void add(Node node, const Branch& branch, std::vector<Branch>& branches) {
    if (branch.begin != branch.end && mWords[branch.begin].size() == branch.size) node.word = branch.begin;
    mNodes.push_back(node);
    branches.push_back(branch);
  }

  /// Adds the children of a node. The shorter beginnings that they lead to have theirs already.
  void grow(std::uint32_t parent, std::vector<Branch>& branches) {
    auto [begin, end, size] = branches[parent];
    mNodes[parent].firstChild = static_cast<std::uint32_t>(mNodes.size());
    while (begin != end && mWords[begin].size() == size) ++begin;
    while (begin != end) {
      const char c = mWords[begin][size];
      Branch branch{begin, begin, size + 1};
      while (branch.end != end && mWords[branch.end][size] == c) ++branch.end;
      begin = branch.end;

      Node node;
      if (parent != 0) node.shorter = next(mNodes[parent].shorter, c);
      const Node& shorter = mNodes[node.shorter];
      node.shorterWord = shorter.word != kNone ? node.shorter : shorter.shorterWord;
      add(node, branch, branches);
      mLastBytes += c;
    }
  }

  std::uint32_t child(std::uint32_t node, char c) const {
    const std::uint32_t first = mNodes[node].firstChild;
    const std::string_view bytes(mLastBytes.data() + first, mNodes[node + 1].firstChild - first);
    const std::size_t found = bytes.find(c);
    return found == std::string_view::npos ? kNone : first + static_cast<std::uint32_t>(found);
  }

  std::uint32_t next(std::uint32_t node, char c) const {
    for (;;) {
      if (const std::uint32_t found = child(node, c); found != kNone) return found;
      if (node == 0) return 0;
      node = mNodes[node].shorter;
    }
  }

  std::vector<std::string> mWords;   // folded
  std::vector<std::string> mListed;  // the same as they are listed
  std::vector<Node> mNodes;      // the first is the empty beginning
  std::string mLastBytes = " ";  // of the nodes
};

class WordList {
 public:
  explicit WordList(const std::vector<std::string>& words);

  bool contains(std::string_view word) const;
  /// A listed word that is found anywhere in the text, or nothing.
  const std::string* findIn(std::string_view text) const;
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
};

WordList::WordList(const std::vector<std::string>& words) : mPlain(words) {
  for (const std::string& word : words) {
    if (Pattern::isPlain(word)) continue;
    PatternWord& added = mPatterns.emplace_back(word);
    try {
      added.pattern.emplace(word);
    } catch (const Error& error) {
      added.problem = error.what();
    }
  }
}

bool WordList::contains(std::string_view word) const {
  return mPlain.find(Folded(word).text) != PlainWords::kNone ||
         std::ranges::find(mPatterns, word, &PatternWord::word) != mPatterns.end();
}

const std::string* WordList::findIn(std::string_view text) const {
  std::uint32_t found = mPlain.find("");
  if (found == PlainWords::kNone)
    mPlain.visit(Folded(text).text, [&](std::uint32_t word, std::size_t) {
      found = word;
      return true;
    });
  if (found != PlainWords::kNone) return &mPlain[found];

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
    std::size_t size;
    std::uint32_t word;
    std::size_t end;
  };
  const Folded folded(text);
  std::vector<Place> places;
  mPlain.visit(folded.text, [&](std::uint32_t word, std::size_t end) {
    places.push_back({mPlain.foldedSize(word), word, end});
    return false;
  });
  std::ranges::sort(places, [](const Place& a, const Place& b) {
    return std::tie(b.size, a.word, a.end) < std::tie(a.size, b.word, b.end);
  });

  std::vector<Mask> masks;
  std::vector<bool> isMasked(folded.text.size());
  for (const auto& [size, word, end] : places) {
    const std::size_t begin = end - size;
    const auto first = isMasked.begin() + static_cast<std::ptrdiff_t>(begin);
    const auto last = isMasked.begin() + static_cast<std::ptrdiff_t>(end);
    if (std::find(first, last, true) != last) continue;
    std::fill(first, last, true);
    masks.push_back({folded.places[begin], folded.places[end], utf8Length(mPlain[word])});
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

/// The lists of the table. The first thread that needs them prepares them for all, and for new code.
inline std::shared_ptr<const Lists> sharedLists() {
  static std::mutex mutex;
  static std::weak_ptr<const Lists> shared;
  const std::lock_guard lock(mutex);
  if (const auto lists = shared.lock()) return lists;
  std::map<egame::KeyWrodType, std::vector<std::string>> words;
  boost::mp11::mp_for_each<boost::describe::describe_enumerators<egame::KeyWrodType>>(
      [&](auto list) { words[list.value]; });  // one without words filters nothing
  for (const settings::FilterWordRow& row : settings::FilterWord) words[row.list].push_back(row.word);
  const auto lists = std::make_shared<const Lists>(words.begin(), words.end());
  shared = lists;
  return lists;
}

struct Filter {
  std::shared_ptr<const Lists> lists = sharedLists();
};

/// Nothing, and an error line, for a list that doesn't exist.
static const WordList* findList(egame::KeyWrodType what) {
  const Lists& lists = *state<Filter>().lists;
  if (const auto found = lists.find(what); found != lists.end()) return &found->second;
  log::error("非法的屏蔽类型：%d", code(what));
  return nullptr;
}

std::optional<std::string> isFilterWord(egame::KeyWrodType what, const std::string& word, bool precise) {
  const WordList* list = findList(what);
  if (list == nullptr || list->contains(word)) return word;
  const std::string* found = precise ? list->findIn(word) : nullptr;
  return found ? std::optional(*found) : std::nullopt;
}

std::optional<std::string> alterWord(egame::KeyWrodType what, const std::string& word) {
  const WordList* list = findList(what);
  return list ? std::optional(list->mask(word)) : std::nullopt;
}

}  // namespace kx::keyword_mgr

#pragma once

#include <boost/describe.hpp>

#include <bitset>
#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kx {

/// A text pattern, matched byte by byte:
///
///   x  .        the byte itself, any byte
///   %x          the byte itself, where it would mean something else
///   %a %d %l %u %s %w %p %c %x
///               a letter, digit, lower-case letter, upper-case letter, white space, letter or digit, punctuation,
///               control character, hexadecimal digit; in upper case any other byte
///   [a-z_%d]    a byte of the set; [^...] a byte outside it
///   * + - ?     behind one of these: 0 or more and 1 or more, as many as possible; 0 or more, as few as possible;
///               0 or 1
///   %b()        from the first to the second byte, balanced
///   ^  $        at the start and at the end of the pattern: the start and the end of the text
///   ( )         mark a part, and match nothing themselves
///
/// A search takes a time that grows with the text's length alone, whatever stands in it.
class Pattern {
 public:
  struct Match {
    std::size_t begin;
    std::size_t end;
    friend bool operator==(const Match&, const Match&) = default;
  };

  /// Whether every character of the text means itself.
  static bool isPlain(std::string_view text);

  /// An error says why the text is no pattern.
  explicit Pattern(std::string_view source);

  /// The leftmost match that begins at `from` or behind it. An error for a text that is too long to search.
  std::optional<Match> find(std::string_view text, std::size_t from = 0) const;
  /// The matches from left to right, without overlaps.
  std::vector<Match> findAll(std::string_view text) const;

 private:
  friend class PatternReader;
  friend class PatternSearch;

  enum class Repeat : char { Once, Many, Few, Maybe, Balanced };
  struct Item {
    std::bitset<256> bytes;
    Repeat repeat = Repeat::Once;
    char open = 0;  // of a balanced stretch
    char close = 0;
  };

  std::optional<std::string> mPlain;
  std::vector<Item> mItems;
  bool mFromStart = false;
  bool mToEnd = false;
  BOOST_DESCRIBE_CLASS(Pattern, (), (), (), (mPlain, mItems, mFromStart, mToEnd))
};

}  // namespace kx

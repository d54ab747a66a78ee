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
///   %x          the byte itself, for bytes with a special meaning
///   %a %d %l %u %s %w %p %c %x
///               a letter, digit, lower-case letter, upper-case letter, white space, letter or digit, punctuation,
///               control character, hexadecimal digit; in upper case the complement
///   [a-z_%d]    a byte of the set; [^...] a byte outside it
///   * + - ?     after one of these: 0 or more and 1 or more, greedy; 0 or more, lazy; 0 or 1
///   %b()        a balanced sequence, from the first byte to the matching second one
///   ^  $        at the start and at the end of the pattern: anchors to the start and the end of the text
///   ( )         group a part; without effect on matching
///
/// A search takes linear time in the length of the text, whatever its content.
class Pattern {
 public:
  struct Match {
    std::size_t begin;
    std::size_t end;
    friend bool operator==(const Match&, const Match&) = default;
  };

  /// Whether the text has no special characters.
  static bool isPlain(std::string_view text);

  /// Throws if the pattern is invalid.
  explicit Pattern(std::string_view source);

  /// The leftmost match that begins at or after `from`. Throws if the text is too long for the pattern.
  std::optional<Match> find(std::string_view text, std::size_t from = 0) const;
  /// All non-overlapping matches, from left to right.
  std::vector<Match> findAll(std::string_view text) const;

 private:
  friend class PatternReader;
  friend class PatternSearch;

  enum class Repeat : char { Once, Many, Few, Maybe, Balanced };
  struct Item {
    std::bitset<256> bytes;
    Repeat repeat = Repeat::Once;
    char open = 0;  // of a balanced sequence
    char close = 0;
  };

  std::optional<std::string> mPlain;
  std::vector<Item> mItems;
  bool mFromStart = false;
  bool mToEnd = false;
  BOOST_DESCRIBE_CLASS(Pattern, (), (), (), (mPlain, mItems, mFromStart, mToEnd))
};

}  // namespace kx

/*
 * Reads comma-separated tables and the modification times of files. `csv` loads a whole file, has
 * `toUtf8` convert it and `splitCsv` cut it into rows of cells. A missing result means that the
 * file couldn't be opened or converted, while an empty file gives a table without rows.
 */
#include "host/services.hpp"

#include "base/log.hpp"

#include <iconv.h>
#include <sys/stat.h>

#include <algorithm>
#include <fstream>
#include <iterator>
#include <utility>

namespace kx::host {

namespace {

std::optional<std::string> toUtf8(std::string gbk) {
  constexpr std::string_view mark = "\uFEFF";
  // The mark is cut off, or else it would become part of the first cell.
  if (gbk.starts_with(mark)) return gbk.substr(mark.size());  // some editors save UTF-8 instead
  const bool isAscii = std::ranges::none_of(gbk, [](char c) { return c & 0x80; });
  if (isAscii) return gbk;  // works even if the C library doesn't support GBK
  const iconv_t converter = iconv_open("UTF-8", "GBK");
  if (converter == reinterpret_cast<iconv_t>(-1)) return {};
  std::string utf8(gbk.size() * 2, '\0');  // two bytes of GBK become at most three of UTF-8
  char* from = gbk.data();
  char* to = utf8.data();
  std::size_t left = gbk.size(), room = utf8.size();
  const bool converted = iconv(converter, &from, &left, &to, &room) != static_cast<std::size_t>(-1);
  iconv_close(converter);
  if (!converted) return {};
  // `iconv` has lowered `room` to the bytes left over: two Chinese characters take 4 bytes in GBK,
  // get 8 here, use 6 and leave 2.
  utf8.resize(utf8.size() - room);
  return utf8;
}

/// Cells are separated by commas; quoted cells can contain commas, line breaks and doubled quotes.
std::vector<std::vector<std::string>> splitCsv(std::string_view text) {
  std::vector<std::vector<std::string>> rows;
  // A row starts with one empty cell because each comma adds another: two commas make three cells.
  std::vector<std::string> row(1);
  bool quoted = false;
  for (std::size_t at = 0; at < text.size(); ++at) {
    // Outside quotes a carriage return is dropped, so Windows line ends work as well.
    const char c = text[at];
    // Must come before the test for a single quote, which would end the cell. So `"a""b"` becomes
    // `a"b`. At the end of the text `substr` gives an empty view.
    if (quoted && c == '"' && text.substr(at + 1, 1) == "\"")
      row.back() += text[++at];
    else if (c == '"')
      quoted = !quoted;
    else if (!quoted && c == ',')
      row.emplace_back();
    else if (!quoted && c == '\n')
      rows.push_back(std::exchange(row, std::vector<std::string>(1)));
    else if (quoted || c != '\r')
      row.back() += c;
  }
  // Keeps a last line that has no line break. After a final line break just one empty cell is
  // left, which is no row.
  if (row.size() > 1 || !row.front().empty()) rows.push_back(std::move(row));
  return rows;
}

class SystemFiles : public platform::Files {
 public:
  std::optional<Attributes> attributes(const std::string& fileName) override {
    struct stat found;
    if (stat(fileName.c_str(), &found) != 0) return {};
    // In nanoseconds, so that two changes within the same second can be told apart.
    return Attributes{found.st_mtim.tv_sec * 1'000'000'000 + found.st_mtim.tv_nsec};
  }

  std::optional<std::vector<std::vector<std::string>>> csv(const std::string& fileName) override {
    std::ifstream file(gameFile(fileName), std::ios::binary);
    if (!file) return {};
    const auto text = toUtf8({std::istreambuf_iterator<char>(file), {}});
    if (text) return splitCsv(*text);
    log::warn("%s must be GBK, or UTF-8 with a byte order mark", fileName);
    return {};
  }
};

}  // namespace

std::unique_ptr<platform::Files> makeFiles() { return std::make_unique<SystemFiles>(); }

}  // namespace kx::host

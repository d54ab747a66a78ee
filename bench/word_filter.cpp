#include "base/layer.hpp"
#include "keyword_mgr.hpp"
#include "ratio.hpp"
#include "settings/Host/FilterWord.hpp"
#include "tests/support/test_rows.hpp"

#include <random>

namespace kx::bench {

namespace {

std::string randomText(std::mt19937& random, std::size_t characters) {
  std::string text;
  for (; characters != 0; --characters) {
    const auto character = 0x4E00 + random() % 3000;  // Chinese
    text += static_cast<char>(0xE0 | character >> 12);
    text += static_cast<char>(0x80 | (character >> 6 & 0x3F));
    text += static_cast<char>(0x80 | (character & 0x3F));
  }
  return text;
}

void run() {
  std::mt19937 random(1);
  std::vector<std::string> words, texts;
  while (words.size() < 10'000) words.push_back(randomText(random, 2 + random() % 3));
  while (texts.size() < 1000) texts.push_back(randomText(random, 5 + random() % 40));

  using enum egame::KeyWrodType;
  std::vector<settings::FilterWordRow> rows;
  for (const std::string& word : words) rows.push_back({MulitChatLimit, word});
  const settings::TestRows table(settings::FilterWord, std::move(rows));
  const Layer layer{Services{}};

  const auto filter = [&] {
    for (const std::string& text : texts)
      benchmark::DoNotOptimize(keyword_mgr::isFilterWord(MulitChatLimit, text, true));
  };
  const auto search = [&] {
    for (const std::string& text : texts)
      for (std::size_t word = 0; word < 20; ++word) benchmark::DoNotOptimize(text.find(words[word]));
  };
  measure({"filtering chat texts with 10,000 words", "plain searches for 20 words", 0.7, filter, search});
}

const Register wordFilter{"word_filter", &run};

}  // namespace

}  // namespace kx::bench

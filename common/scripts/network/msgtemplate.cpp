/*
 * Turns the definition texts into templates by recursive descent. A definition with an equals sign
 * goes into `mRecords`, where later ones can look it up; any other becomes a message in
 * `templates`. Taking a token also skips the blanks and comments behind it, so each reading method
 * starts at a token. The first error throws and ends the whole parse.
 */
#include "network/msgtemplate.hpp"

#include "base/error.hpp"
#include "base/format.hpp"

#include <algorithm>

namespace kx::msgtemplate {

namespace {

class Parser {
 public:
  void parse(std::string_view text) {
    mRest = text;
    for (skipLines(); !mRest.empty(); skipLines()) readDefinition();
  }

  Templates templates;

 private:
  void readDefinition() {
    mDefined = takeText("\"\"") ? std::string_view() : takeName();
    // The name is added after its form has been read, so a record can't refer to itself.
    if (takeSign('='))
      add(*mRecords, mDefined, readForm());
    else if (!templates.emplace(mDefined, atLineEnd() ? Value() : readForm()).second)
      fail("duplicate message");
    if (!atLineEnd()) fail("expected the end of the line");
  }

  // Joins from left to right, each time into a new record, so shared definitions stay unchanged.
  // `ResultAnswer + {isLock: boolean}` gives result 0, info "ALL" and isLock false.
  Value readForm() {
    Value form = readPart();
    while (takeSign('+')) {
      const RecordRef joined = new Record;
      for (const Value& part : {form, readPart()}) {
        if (part.record() == nullptr) fail("only records can be added");
        for (const auto& [key, field] : *part.record()) add(*joined, key, field);
      }
      form = joined;
    }
    return form;
  }

  Value readPart() {
    if (takeSign('{')) return readFields();
    if (takeSign('[')) return list({readEntry()});
    // The four built-in names are tested before the records, so a record with such a name could
    // never be reached.
    const std::string_view name = takeName();
    if (name == "number") return 0;
    if (name == "text") return "";
    if (name == "boolean") return false;
    if (name == "any") return "ALL";
    const Value& shared = mRecords->get(name);
    if (shared.isAbsent()) fail("undefined type or record \"" + std::string(name) + "\"");
    return takeSign('(') ? readChoice(shared) : shared;
  }

  RecordRef readFields() {
    const RecordRef fields = new Record;
    while (!takeSign('}')) {
      if (fields->count() != 0) expect(',');
      if (takeSign('[')) {
        // Key 1 stands for all numbered entries, so a second bracketed entry in the same record is
        // a duplicate.
        add(*fields, 1, readEntry());
      } else {
        const std::string_view name = takeName();
        add(*fields, name, takeSign(':') ? readForm() : 0);
      }
    }
    return fields;
  }

  Value readEntry() {
    Value form = readForm();
    expect(']');
    return form;
  }

  /// The fields named in parentheses.
  RecordRef readChoice(const Value& shared) {
    // At least one name is required. If `shared` is a bare value, such as a named number, the
    // first name already fails.
    const RecordRef chosen = new Record;
    do {
      const std::string_view name = takeName();
      const Value field = shared.record() ? shared.record()->get(name) : Value();
      if (field.isAbsent()) fail("the record has no field \"" + std::string(name) + "\"");
      add(*chosen, name, field);
    } while (takeSign(','));
    expect(')');
    return chosen;
  }

  // Guards record names, fields, joins and choices alike, as `set` alone would not report a
  // repeated key.
  void add(Record& record, const Value& key, Value form) {
    if (!record.get(key).isAbsent()) fail("duplicate name \"" + textOf(key) + "\"");
    record.set(key, std::move(form));
  }

  std::string_view takeName() {
    constexpr std::string_view kLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_";
    const std::string_view name = mRest.substr(0, mRest.find_first_not_of(kLetters));
    if (name.empty()) fail("expected a name");
    // `name` views the text itself, not `mRest`, so it stays valid when `mRest` advances.
    takeText(name);
    return name;
  }

  bool takeSign(char sign) {
    if (!mRest.starts_with(sign)) return false;
    // The count has to change before `takeText`, which uses it to decide whether line breaks are
    // blanks. After an opening bracket the definition may go on in the next line; after the last
    // closing one the line break stays and ends it.
    if (std::string_view("{[(").find(sign) != std::string_view::npos) ++mOpenBrackets;
    if (std::string_view("}])").find(sign) != std::string_view::npos) --mOpenBrackets;
    return takeText({&sign, 1});
  }

  void expect(char sign) {
    if (!takeSign(sign)) fail(formatText("expected \"%s\"", std::string_view(&sign, 1)));
  }

  bool takeText(std::string_view text) {
    if (!mRest.starts_with(text)) return false;
    mRest.remove_prefix(text.size());
    skip(mOpenBrackets > 0 ? " \n" : " ");
    return true;
  }

  bool atLineEnd() const { return mRest.empty() || mRest.front() == '\n'; }
  void skipLines() { skip(" \n"); }

  // Alternates between blanks and comments until neither follows. A comment is removed up to its
  // line break, not with it, so a definition with a trailing comment still ends at its line. The
  // `min` calls turn "not found" into the end of the text.
  void skip(std::string_view blanks) {
    for (;;) {
      mRest.remove_prefix(std::min(mRest.find_first_not_of(blanks), mRest.size()));
      if (!mRest.starts_with("//")) return;
      mRest.remove_prefix(std::min(mRest.find('\n'), mRest.size()));
    }
  }

  [[noreturn]] void fail(const std::string& problem) const {
    // `mRest` begins at the first token not yet taken, so the message quotes the line from there.
    const std::string line(mRest.substr(0, mRest.find('\n')));
    throw Error("template of " + std::string(mDefined) + ": " + problem +
                (line.empty() ? " at the end of the line" : " before \"" + line + "\""));
  }

  const RecordRef mRecords = record();
  // Views into the caller's text, which has to outlive the parsing; templates are keyed by copies.
  std::string_view mRest;
  std::string_view mDefined;
  int mOpenBrackets = 0;
};

}  // namespace

Templates parse(std::span<const std::string_view> texts) {
  // One parser reads all texts, so its records carry over from each to the next.
  Parser parser;
  for (const std::string_view text : texts) parser.parse(text);
  // A member isn't moved implicitly on return; without `std::move` the whole map would be copied.
  return std::move(parser.templates);
}

}  // namespace kx::msgtemplate

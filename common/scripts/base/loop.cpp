/*
 * Keeps the list of classes, gives access to an object's fields by name, and copies or serialises
 * whole graphs of objects. `Flattening` turns objects into records bound to their class, and
 * `Restoring` turns such records back into objects. `clone` joins the two directly, `marshal` and
 * `unmarshal` put the host's serialiser between them, and `toRecord` and `list` need only the
 * first. Both remember by address what they have met, so shared references stay shared and cycles
 * end.
 */
#include "base/loop.hpp"

#include "base/algo.hpp"
#include "base/console.hpp"
#include "base/dumper.hpp"
#include "base/hot_code.hpp"
#include "base/import.hpp"
#include "base/log.hpp"
#include "base/pattern.hpp"

#include <boost/algorithm/string/replace.hpp>
#include <boost/core/demangle.hpp>

#include <unistd.h>
#include <fmt/core.h>

#include <algorithm>
#include <atomic>
#include <set>
#include <unordered_map>

namespace kx {

/// Atomic, as a reload adds classes while other threads read the list. Inline, so that reloaded code finds the existing
/// classes.
inline constinit std::atomic<const ClassInfo*> gNewestClass = nullptr;

/// "base.stream.CFileStream" for kx::stream::CFileStream; the short name for a class outside the modules.
static std::string nameInLayer(const std::string& qualifiedName) {
  const std::size_t nameAt = qualifiedName.rfind("::");
  if (nameAt == std::string::npos) return qualifiedName;
  const std::string name = qualifiedName.substr(nameAt + 2), space = qualifiedName.substr(0, nameAt);
  const std::string_view module = import::dottedName(space.substr(space.rfind(':') + 1));
  return module.empty() ? name : std::string(module) + "." + name;
}

ClassInfo::ClassInfo(const std::type_info& type, const ClassInfo* base, Make makeObject)
    : super(base), make(makeObject), previous(gNewestClass) {
  qualifiedName = boost::core::demangle(type.name());
  const std::size_t nameAt = qualifiedName.rfind("::");
  name = qualifiedName.substr(nameAt == std::string::npos ? 0 : nameAt + 2);
  fullName = qualifiedName.starts_with("kx::") ? nameInLayer(qualifiedName)
                                               : boost::replace_all_copy(qualifiedName, "::", ".");
  // A failed exchange loads the new head into `previous`, so the number is worked out again: after
  // number 4 this class gets 5, or 6 if another thread has added one meanwhile. The names are set
  // before, as other threads can read the object from here on.
  do number = previous == nullptr ? 0 : previous->number + 1;
  while (!gNewestClass.compare_exchange_weak(previous, this));
}

bool Object::isType(std::string_view typeName) const {
  for (const ClassInfo* info = &classInfo(); info != nullptr; info = info->super)
    if (info->name == typeName) return true;
  return false;
}

std::string Object::toString() const {
  return fmt::format("{}: {} ({})", getClassName(), static_cast<const void*>(this), classInfo().fullName);
}

void Object::dump(std::string_view filter) const {
  const Pattern wanted(filter);
  std::set<std::string> shown;
  std::string text = fmt::format("class {}\n{{\n", getClassName());
  for (const ClassInfo* info = &classInfo(); info != nullptr; info = info->super)
    for (const auto& [function, address] : hot_code::functions(info->qualifiedName + "::")) {
      // For `kx::Foo::run(int)` the name starts at 7 + 2 = 9 and the parenthesis is at 12, which
      // leaves the 3 characters `run`. `shown` lets each name through once, so an override hides
      // the base's function.
      const std::size_t nameAt = info->qualifiedName.size() + 2;
      const std::string name = function.substr(nameAt, function.find('(') - nameAt);
      if (wanted.find(name) && shown.insert(name).second) text += fmt::format("\t{}\t{}\n", name, address);
    }
  console::print(text + "}\n");
}

Value Object::get(std::string_view field) const {
  const RecordRef fields = kx::record();
  readFields(*fields);
  const Value& value = fields->get(field);
  // An empty field reads as absent, so it ends in `missing` like an unknown one.
  return value.isAbsent() ? missing(field) : value;
}

void Object::readFields(Record& into) const {
  std::vector<Part> parts;
  addParts(parts);
  for (const Part& part : parts)
    for (const convert::Getter& field : part.getters) into.set(field.name, field.get(part.object));
}

bool Object::writeField(std::string_view name, const Value& value) {
  std::vector<Part> parts;
  addParts(parts);
  for (const Part& part : parts)
    for (const convert::Setter& field : part.setters)
      if (field.name == name) {
        convert::within(std::string(name), [&] { field.set(const_cast<void*>(part.object), value); });
        return true;
      }
  return false;
}

void Object::set(std::string_view field, const Value& value) {
  if (!writeField(field, value)) throw Error(tr("Class '%s' has no filed '%s'.", getClassName(), field));
}

Object& Object::assign(const RecordRef& from) {
  // Failures are contained per field: the others are still assigned, and each rejected key is
  // logged. A key that isn't text, such as a position, is rejected too.
  const auto isTaken = [this](const Value& key, const Value& value) {
    try {
      return key.text() && writeField(*key.text(), value);
    } catch (const Error&) {  // a value of another type
      return false;
    }
  };
  for (const auto& [key, value] : *from)
    if (!isTaken(key, value)) log::error("%s - assign key `%s` is incompatible", textOf(from), textOf(key));
  return *this;
}

bool Object::eq(const Record& other) const {
  const RecordRef fields = kx::record();
  readFields(*fields);
  // Only the fields in `other` are compared, so an empty record equals any object.
  for (const auto& [key, value] : other) {
    const Value& own = fields->get(key);
    if (own != value && !algo::isSameTable(own, value)) return false;
  }
  return true;
}

namespace loop {

const ClassInfo* newestClass() { return gNewestClass; }

/// Deep-copies a graph of values. Objects become records that are bound to their class. The classes are listed in the
/// order of first occurrence.
struct Flattening {
  std::vector<const ClassInfo*> met;
  std::unordered_map<const void*, RecordRef> copies;
  std::vector<RecordRef> read;  // the objects' fields, kept alive because `copies` is keyed by address

  Flattening() = default;
  /// The records among the references aren't copied.
  explicit Flattening(const platform::References& references) {
    for (const platform::Reference& reference : references)
      if (const auto* given = std::get_if<RecordRef>(&reference)) copies[given->get()] = *given;
  }

  Value operator()(const Value& value) {
    if (const ObjectRef object = value.object()) return (*this)(*object);
    Record* source = value.record();
    if (source == nullptr) return value;
    RecordRef& known = copies[source];
    if (known) return known;
    // Entered before the elements are visited, so that a record that contains itself finds its
    // unfinished copy instead of recursing forever.
    const RecordRef copy = known = new Record;
    copy->boundClass = source->boundClass;
    for (const auto& [key, element] : *source) {
      // A separate statement, as C++ leaves the order of evaluating arguments open; this way `met`
      // lists the classes in the key before those in the element.
      Value copiedKey = (*this)(key);
      copy->set(std::move(copiedKey), (*this)(element));
    }
    return copy;
  }

  RecordRef operator()(const Object& object) {
    RecordRef& known = copies[&object];
    if (known) return known;
    const RecordRef copy = known = new Record;
    copy->boundClass = &object.classInfo();
    if (std::ranges::find(met, copy->boundClass) == met.end()) met.push_back(copy->boundClass);
    // The record can hold values made just for this call. If they were freed on return, a later
    // record could get the same address and be taken for one already copied.
    const RecordRef fields = read.emplace_back(new Record);
    object.readFields(*fields);
    for (const auto& [key, value] : *fields) copy->set(key, (*this)(value));
    return copy;
  }
};

/// Clears the copies at the end, which breaks reference cycles.
struct TemporaryCopies : Flattening {
  using Flattening::Flattening;
  ~TemporaryCopies() {
    // Given records are entered as their own copies and belong to the caller, so they keep their
    // contents.
    for (const auto& [source, copy] : copies)
      if (copy.get() != source) copy->clear();
  }
};

/// A default-constructed object that isn't counted.
ObjectRef makeCopy(const ClassInfo& info) {
  if (info.make == nullptr) throw Error("an object of class " + info.fullName + " can't be copied");
  ObjectRef made = info.make();
  // Takes an object that was counted on construction out of both totals; 0 marks it as uncounted.
  if (made->mCountedIn != 0) state<Classes>().add(info, -1, -1);
  made->mCountedIn = 0;
  return made;
}

/// Converts bound records back to objects. Clears the records, which breaks reference cycles.
struct Restoring {
  std::unordered_map<const Record*, Value> restored;

  Restoring() = default;
  explicit Restoring(const platform::References& references) {
    for (const platform::Reference& reference : references)
      if (const auto* given = std::get_if<RecordRef>(&reference)) restored[given->get()] = *given;
  }

  Value operator()(const Value& value) {
    Record* source = value.record();
    if (source == nullptr) return value;
    if (const auto known = restored.find(source); known != restored.end()) return known->second;
    if (source->boundClass == nullptr) {
      // Changed in place, so that references to the record stay valid. The new fields are
      // collected first, as the record mustn't change while it is iterated, and its keys may
      // become objects too.
      restored[source] = value;
      std::vector<Record::Field> fields;
      for (const auto& [key, element] : *source) fields.push_back({(*this)(key), (*this)(element)});
      source->clear();
      for (auto& [key, element] : fields) source->set(std::move(key), std::move(element));
      return value;
    }
    const ObjectRef object = makeCopy(*source->boundClass);
    // Entered before the fields are set, so that a reference back to this object finds it.
    // Defaults are emptied first, then the recorded values are set; `Object::set` throws for a
    // field that the class lacks.
    restored[source] = object;
    emptyFields(*object, *source);
    for (const auto& [key, element] : *source) object->set(fromValue<std::string>(key), (*this)(element));
    source->clear();
    return object;
  }

  /// Empty fields are missing in the record.
  static void emptyFields(Object& object, const Record& source) {
    // If a field defaults to 5 but was empty in the source, the record lacks it, and without this
    // step the copy would keep the 5.
    const RecordRef first = record();
    object.readFields(*first);
    for (const auto& [key, value] : *first)
      if (source.get(key).isAbsent()) try {
          object.set(*key.text(), {});
        } catch (const Error&) {  // a field that can't be empty was added after the bytes were written
        }
  }
};

void Classes::add(const ClassInfo& info, std::int64_t made, std::int64_t alive) {
  if (info.number >= counts.size()) counts.resize(info.number + 1);
  counts[info.number].made += made;
  counts[info.number].alive += alive;
}

std::string marshal(const Value& value, platform::References* references) {
  platform::References known = references == nullptr ? platform::References() : *references;
  TemporaryCopies flatten(known);
  const Value root = flatten(value);
  if (root.record() == nullptr) throw Error("only an object or a record can be marshalled");
  const RecordRef names = record();
  for (const ClassInfo* info : flatten.met) {
    // The other end has these classes from an earlier message, so only new ones are named. With
    // the same list, a second object of a class adds no name.
    if (std::ranges::find(known, platform::Reference(info)) != known.end()) continue;
    known.push_back(info);
    names->append(info->fullName);
  }
  platform::Serialiser& serialiser = hostService(&Services::serialiser);
  // Encoded twice: the inner bytes need the references to be decoded, while the envelope can be
  // read without them and names the classes to add.
  std::string bytes = serialiser.encode(record({{"classes", names}, {"marshal", serialiser.encode(root, known)}}));
  if (references != nullptr) *references = std::move(known);  // last: encoding can fail, and both ends must agree
  return bytes;
}

/// By its full name. Earlier versions named the classes of hosts like those of the layer.
static const ClassInfo* findClass(const Value& name) {
  // From the newest, so that the latest of several classes with one name is found. The older
  // naming is tried only if no full name fits.
  for (const ClassInfo* info = newestClass(); info != nullptr; info = info->previous)
    if (Value(info->fullName) == name) return info;
  for (const ClassInfo* info = newestClass(); info != nullptr; info = info->previous)
    if (Value(nameInLayer(info->qualifiedName)) == name) return info;
  throw Error("unknown class " + textOf(name));
}

Value unmarshal(std::string_view bytes, platform::References* references) {
  platform::Serialiser& serialiser = hostService(&Services::serialiser);
  const std::optional<Value> envelope = serialiser.decode(bytes);
  const Record* fields = envelope ? envelope->record() : nullptr;
  if (fields == nullptr || !fields->get("classes").record() || !fields->get("marshal").text())
    throw Error("the bytes aren't a marshalled value");

  platform::References own;
  if (references == nullptr) references = &own;
  // In the order in which `marshal` appended them, and before the inner bytes are decoded, which
  // can refer to these classes.
  for (const auto& [position, name] : *fields->get("classes").record()) references->push_back(findClass(name));
  const std::optional<Value> root = serialiser.decode(*fields->get("marshal").text(), *references);
  if (!root) throw Error("the bytes aren't a marshalled value");
  return Restoring(*references)(*root);
}

void dump(std::int64_t minCount) {
  struct Line {
    std::string_view name;
    Classes::Count count;
  };
  std::vector<Line> lines;
  std::size_t width = 0;
  const auto& counts = state<Classes>().counts;
  for (const ClassInfo* info = newestClass(); info != nullptr; info = info->previous) {
    width = std::max(width, info->fullName.size());
    // A number beyond the end belongs to a class that was never counted in this thread.
    if (info->number < counts.size() && counts[info->number].made > 0)
      lines.push_back({info->fullName, counts[info->number]});
  }
  std::ranges::stable_sort(lines, std::greater(), [](const Line& line) { return line.count.made; });

  std::string text = fmt::format("\n{:<{}}\t    new\t    real\n", "class", width);
  for (const Line& line : lines)
    if (line.count.alive >= minCount)
      text += fmt::format("{:<{}} {:8} {:8}\n", line.name, width, line.count.made, line.count.alive);
  log::write(log::Level::Must, text);
}

void list() {
  const Layer& layer = Layer::current();
  // The temporary copies live until the end of this statement, so they are cleared only after
  // encoding.
  const std::string bytes = hostService(&Services::serialiser).encode(TemporaryCopies()(layer.stateValue()));
  // Layers of one process share the pid: in process 123 the first writes `DumpG_00123.dat`, and
  // layer 3, if not the first, `DumpG_00123_3.dat`.
  const std::string number = layer.isFirst() ? "" : fmt::format("_{}", layer.number());
  const std::string fileName = fmt::format("log/DumpG_{:05}{}.dat", getpid(), number);
  log::must(tr("Dump _G to %s", fileName));
  if (!dumper::writeFile(fileName, bytes)) throw Error("Unable to open file: " + fileName);
}

}  // namespace loop

RecordRef Object::toRecord() const {
  // Not `TemporaryCopies`, which would empty the result on return. Only the outermost record is
  // unbound; objects within stay records with a class.
  const RecordRef copy = loop::Flattening()(*this);
  copy->boundClass = nullptr;
  return copy;
}

// Copies the objects that it refers to as well, and throws if one of their classes has no `make`.
// `Restoring` empties the bound records in between, which breaks their cycles.
ObjectRef Object::clone() const { return loop::Restoring()(loop::Flattening()(*this)).object(); }

}  // namespace kx

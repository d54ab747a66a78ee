#pragma once

#include "base/convert.hpp"
#include "base/i18n.hpp"
#include "base/layer.hpp"

#include <memory>
#include <typeinfo>

/// The layer's classes. A class names itself and its base once, and lists its fields:
///
///   class CFileStream : public Class<CFileStream, CStream> {
///     ...
///     std::string mMode;
///     KX_FIELDS(CFileStream, mMode)
///   };
///
/// Its objects then have run-time type information, can be read and written by field name, copied, compared and
/// serialised along with their classes' names, and are counted. The base may also be a class of the host.
namespace kx {

#define KX_FIELDS(Self, ...) BOOST_DESCRIBE_CLASS(Self, (), (), (), (__VA_ARGS__))

struct ClassInfo {
  using Make = ObjectRef (*)();

  ClassInfo(const std::type_info& type, const ClassInfo* super, Make make);

  std::string name;           // CFileStream
  std::string fullName;       // base.stream.CFileStream; of a host: party.Member
  std::string qualifiedName;  // kx::stream::CFileStream
  const ClassInfo* super;
  Make make;                  // default-constructs an object; null if construction needs arguments
  const ClassInfo* previous;  // links all classes of the program, the newest first
  std::size_t number;         // in the order of definition
};

class Object;
namespace loop {
ObjectRef makeCopy(const ClassInfo& info);
}

class Object : public std::enable_shared_from_this<Object> {
 public:
  Object() : mCountedIn(Layer::find() ? Layer::find()->number() : 0) {}
  Object(const Object&) : enable_shared_from_this() {}
  Object& operator=(const Object&) { return *this; }
  virtual ~Object() = default;

  virtual const ClassInfo& classInfo() const = 0;
  const ClassInfo* super() const { return classInfo().super; }
  const std::string& getClassName() const { return classInfo().name; }
  /// Whether the object's class or one of its bases has this short name.
  bool isType(std::string_view typeName) const;
  /// "CFileStream: 0x55d0c0 (base.stream.CFileStream)"
  std::string toString() const;
  /// Prints the member functions of the class and its bases whose names match the text pattern.
  void dump(std::string_view filter = {}) const;

  /// The value of a field, or of `missing` if there is no such field.
  Value get(std::string_view field) const;
  /// Throws if the class has no such field.
  void set(std::string_view field, const Value& value);
  /// The fields as a plain record, deep-copied.
  RecordRef toRecord() const;
  /// A deep copy of the same class. Copies aren't counted.
  ObjectRef clone() const;
  /// Copies the fields that the object has. Any other key is logged as an error.
  Object& assign(const RecordRef& from);
  /// Whether the object's fields equal all those of the record.
  bool eq(const Record& other) const;

  /// Adds the fields, not copied, from the root class down.
  void readFields(Record& into) const;

 protected:
  /// The value of a name that isn't a field.
  virtual Value missing(std::string_view) const { return {}; }

  /// The fields of one class in the inheritance chain.
  struct Part {
    const void* object;
    std::span<const convert::Getter> getters;
    std::span<const convert::Setter> setters;
  };
  virtual void addParts(std::vector<Part>& parts) const = 0;

 private:
  bool writeField(std::string_view field, const Value& value);

  template <class Self, class Base>
  friend class Class;
  friend ObjectRef loop::makeCopy(const ClassInfo& info);
  std::uint32_t mCountedIn = 0;  // the number of the layer that counts this object; 0 for a copy
};

namespace loop {

/// The number of instances of each class: constructed so far, and alive.
struct Classes {
  struct Count {
    std::int64_t made = 0;
    std::int64_t alive = 0;
  };
  std::vector<Count> counts;  // by the classes' numbers

  void add(const ClassInfo& info, std::int64_t made, std::int64_t alive);
};

/// Serialises an object or a record, with the names of its classes. New classes are added to `references`, which both
/// ends share.
std::string marshal(const Value& value, platform::References* references = nullptr);
/// Throws for an unknown class, or for bytes that `marshal` didn't write.
Value unmarshal(std::string_view bytes, platform::References* references = nullptr);

/// The head of the linked list of all classes.
const ClassInfo* newestClass();

/// Logs the number of objects constructed and alive, for classes with at least `minCount` alive.
void dump(std::int64_t minCount = 1);

/// Writes the whole state of this thread to "log/DumpG_<process id>.dat". Threads after the first add their layer's
/// number: "log/DumpG_<process id>_2.dat".
void list();

}  // namespace loop

namespace detail {

/// The parents of a class: its base, and also `Object` if the base is a class of the host.
template <class Base>
struct HostPart : Base, Object {
  template <class... Args>
  explicit HostPart(Args&&... args) : Base(std::forward<Args>(args)...) {}
};
template <class Base>
using Parents = std::conditional_t<std::derived_from<Base, Object>, Base, HostPart<Base>>;

/// A named function, so that a reload can redirect it to new code.
template <class Self>
ObjectRef make() {
  return std::make_shared<Self>();
}

template <class Self>
ClassInfo::Make makerOf() {
  if constexpr (std::is_default_constructible_v<Self>) return &make<Self>;
  return nullptr;
}

template <class Base>
const ClassInfo* infoOf() {
  if constexpr (requires { Base::sClass; }) return &Base::sClass;
  return nullptr;
}

}  // namespace detail

template <class Self, class Base = Object>
class Class : public detail::Parents<Base> {
 public:
  static inline const ClassInfo sClass{typeid(Self), detail::infoOf<Base>(),  // one for all versions
                                       detail::makerOf<Self>()};

  const ClassInfo& classInfo() const override { return sClass; }

 protected:
  template <class... Args>
    requires(sizeof...(Args) != 1 || !(std::derived_from<std::remove_cvref_t<Args>, Class> || ...))
  explicit Class(Args&&... args) : detail::Parents<Base>(std::forward<Args>(args)...) {
    touchLayout<Self>();
    if (this->mCountedIn != 0) count(1, 1);
  }
  Class(const Class&) = default;
  Class& operator=(const Class&) = default;
  ~Class() override {
    const Layer* layer = Layer::find();
    if (layer != nullptr && this->mCountedIn == layer->number()) count(0, -1);
  }

  void addParts(std::vector<Object::Part>& parts) const override {
    if constexpr (kHasSuper) Base::addParts(parts);
    if constexpr (convert::Described<Self>)
      parts.push_back({static_cast<const Self*>(this), convert::gettersOf<Self>(), convert::settersOf<Self>()});
  }

 private:
  static constexpr bool kHasSuper = std::derived_from<Base, Object> && !std::same_as<Base, Object>;

  /// Called by the constructor and the destructor of each class in the chain. A constructor takes the object over from
  /// its base's count and a destructor returns it, so that the object is counted once, for its most derived class.
  static void count(std::int64_t made, std::int64_t alive) {
    auto& classes = state<loop::Classes>();
    classes.add(sClass, made, alive);
    if constexpr (kHasSuper) classes.add(Base::sClass, -made, -alive);
  }
};

}  // namespace kx

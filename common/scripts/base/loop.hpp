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
/// It then knows its name, can be asked for its type, read and written by field name, copied, compared, serialised with
/// the names of its classes, and is counted. The base may also be a class of the host.
namespace kx {

#define KX_FIELDS(Self, ...) BOOST_DESCRIBE_CLASS(Self, (), (), (), (__VA_ARGS__))

struct ClassInfo {
  using Make = ObjectRef (*)();

  ClassInfo(const std::type_info& type, const ClassInfo* super, Make make);

  std::string name;           // CFileStream
  std::string fullName;       // base.stream.CFileStream; the short name for a class outside the modules
  std::string qualifiedName;  // kx::stream::CFileStream
  const ClassInfo* super;
  Make make;  // an object in its first state; nothing where construction needs arguments
  const ClassInfo* previous;  // every class of the program, from the newest on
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
  /// Whether the short name is that of the object's class or of one of its bases.
  bool isType(std::string_view typeName) const;
  /// "CFileStream: 0x55d0c0 (base.stream.CFileStream)"
  std::string toString() const;
  /// Prints the member functions of the class and its bases in whose names the text pattern is found.
  void dump(std::string_view filter = {}) const;

  /// The value of a field, or what the class answers for a name that is no field; absent for an unknown name.
  Value get(std::string_view field) const;
  /// Raises an error for a field that the class doesn't have.
  void set(std::string_view field, const Value& value);
  /// The fields as a plain record that shares nothing with the object.
  RecordRef toRecord() const;
  /// A deep copy of the same class. Copies aren't counted.
  ObjectRef clone() const;
  /// Takes over every field that the object has; any other key is logged.
  Object& assign(const RecordRef& from);
  /// Whether the object has an equal value for every field of the record.
  bool eq(const Record& other) const;

  /// The fields as they are, from the root class down.
  void readFields(Record& into) const;

 protected:
  /// What a name reads as that is no field.
  virtual Value missing(std::string_view) const { return {}; }

  /// The fields that one class of the chain brings.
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

/// The instances of each class: constructed ever, and alive now.
struct Classes {
  struct Count {
    std::int64_t made = 0;
    std::int64_t alive = 0;
  };
  std::vector<Count> counts;  // by the classes' numbers

  void add(const ClassInfo& info, std::int64_t made, std::int64_t alive);
};

/// An object or a record, with the names of the classes in it. Classes that are met for the first time are added to
/// `references`, which both ends share.
std::string marshal(const Value& value, platform::References* references = nullptr);
/// An error for a class that this program doesn't have, or for bytes that `marshal` didn't write.
Value unmarshal(std::string_view bytes, platform::References* references = nullptr);

/// The class that was defined last; the others follow it.
const ClassInfo* newestClass();

/// Logs how many objects of each class were constructed and are alive, where at least so many are.
void dump(std::int64_t minCount = 1);

/// Writes the whole state of this thread to "log/DumpG_<process id>.dat".
void list();

}  // namespace loop

namespace detail {

/// The parents of a class: its base, and `Object` where the base is a class of the host.
template <class Base>
struct HostPart : Base, Object {
  template <class... Args>
  explicit HostPart(Args&&... args) : Base(std::forward<Args>(args)...) {}
};
template <class Base>
using Parents = std::conditional_t<std::derived_from<Base, Object>, Base, HostPart<Base>>;

/// A named function, so that new code makes the objects.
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

  /// Each class of the chain counts as its part is built and takes over from its base, so that in the end an object is
  /// counted once, as what it is.
  static void count(std::int64_t made, std::int64_t alive) {
    auto& classes = state<loop::Classes>();
    classes.add(sClass, made, alive);
    if constexpr (kHasSuper) classes.add(Base::sClass, -made, -alive);
  }
};

}  // namespace kx

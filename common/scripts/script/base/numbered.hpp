#pragma once

#include "base/loop.hpp"

/// The base of script classes. No code refers to a script: the registry finds it by its name, which ends in the id with
/// at least three digits, and by its file, which corresponds to its namespace:
///
///   /// script/skill_s/at_once.cpp
///   namespace kx::skill_s::at_once {
///
///   class CScSkill013 : public Numbered<CScSkill013, With<PoisonParams>> {
///
/// The list "script/scripts.csv" maps ids to files, for client and server.
namespace kx {

namespace detail {
template <auto>
struct Uses {};
}  // namespace detail

template <class Self, class Base>
class Numbered : public Class<Self, Base> {
  static const ClassInfo& info() { return Class<Self, Base>::sClass; }
  using Registration = detail::Uses<&info>;  // instantiates `sClass`, which registers the class

 protected:
  template <class... Args>
  explicit Numbered(Args&&... args) : Class<Self, Base>(std::forward<Args>(args)...) {}
};

}  // namespace kx

#pragma once

#include "base/loop.hpp"

/// A script is a class that no code names. The registry finds it by its id and by its file, which is its namespace:
///
///   /// script/skill_s/at_once.cpp
///   namespace kx::skill_s::at_once {
///
///   class CScSkill013 : public Numbered<CScSkill013, With<PoisonParams>> {
///
/// The list "script/scripts.csv" says which file stands for which id, on which side.
namespace kx {

namespace detail {
template <auto>
struct Uses {};
}  // namespace detail

template <class Self, class Base>
class Numbered : public Class<Self, Base> {
  static const ClassInfo& info() { return Class<Self, Base>::sClass; }
  using IsInProgram = detail::Uses<&info>;  // and so known, though nobody makes one

 protected:
  template <class... Args>
  explicit Numbered(Args&&... args) : Class<Self, Base>(std::forward<Args>(args)...) {}
};

}  // namespace kx

#pragma once

/// A row type in its own header can say how a part of it is written, without knowing the JSON that it is read from
/// (`settings/row_reader.hpp`): it has a function `from`.
///
///   template <class Json>
///   static AttrRange from(const Json& json) { ... read(json, range.min) ... readFields(json, range) ... }
namespace kx::settings {

/// Reads a value of any type that a row has.
template <class Json, class T>
void read(const Json& json, T& into);

/// Reads the described fields of a struct; those that the record leaves out keep their value.
template <class Json, class T>
void readFields(const Json& json, T& into);

}  // namespace kx::settings

#pragma once

#include "base/value.hpp"

#include <string>
#include <string_view>

/// Form bodies, queries and cookies: records of names and values as text. A value that is absent or false is left out.
namespace kx::http_fun {

/// A value as it stands in a form or query (application/x-www-form-urlencoded).
std::string escape(std::string_view text);
std::string unescape(std::string_view text);

/// a=1&b=x+y
std::string getUrlString(const Record& form);
/// a=1; b=x+y;
std::string getCookieString(const Record& form);
/// /path?a=1&b=x+y
std::string getGetString(std::string_view url, const Record& form);

/// The values of a form or query by their names; nothing for an empty text, or for one that can't be read.
RecordRef decodeHttpRequest(std::string_view text);

}  // namespace kx::http_fun

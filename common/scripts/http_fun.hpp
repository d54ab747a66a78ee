#pragma once

#include "base/value.hpp"

#include <string>
#include <string_view>

/// Encodes records as form bodies, query strings and cookies. Absent and false values are left out.
namespace kx::http_fun {

/// Percent-encodes a value for a form or query (application/x-www-form-urlencoded).
std::string escape(std::string_view text);
std::string unescape(std::string_view text);

/// a=1&b=x+y
std::string getUrlString(const Record& form);
/// a=1; b=x+y;
std::string getCookieString(const Record& form);
/// /path?a=1&b=x+y
std::string getGetString(std::string_view url, const Record& form);

/// The values of a form or query by name; null if the text is empty or malformed.
RecordRef decodeHttpRequest(std::string_view text);

}  // namespace kx::http_fun

/*
 * Reads and parses the configuration file, then converts it into the shared `Config` state.
 */
#include "config.hpp"

#include "base/convert.hpp"
#include "base/json.hpp"
#include "base/layer.hpp"

#include <fstream>
#include <sstream>

namespace kx::config {

static Value read(const std::string& fileName) {
  std::ostringstream text;
  // Inserting a stream buffer fails if it yields no characters, so an empty file is reported here
  // as well.
  if (!(text << std::ifstream(fileName).rdbuf())) convert::wrongValue("the file can't be read");
  try {
    return json::parse(text.str());
  } catch (const Error& error) {
    convert::wrongValue(error.what());
  }
}

const Config& load(const std::string& fileName) {
  // The state is assigned only after a successful conversion; an error leaves the previous
  // configuration in place.
  return state<Config>() = convert::within(fileName, [&] { return fromValue<Config>(read(fileName)); });
}

}  // namespace kx::config

#include "base/data_mgr.hpp"

#include "base/dumper.hpp"
#include "base/layer.hpp"
#include "base/log.hpp"

namespace kx::data_mgr {

RecordRef get(std::string_view name, RecordRef initial) {
  if (Record* known = state<Stores>().byName->get(name).record()) return known;
  return set(name, std::move(initial));
}

RecordRef set(std::string_view name, RecordRef store) {
  if (store == nullptr) store = record();
  state<Stores>().byName->set(name, store);
  return store;
}

void cleanup(std::string_view name) { state<Stores>().byName->set(name, {}); }

void clear() { state<Stores>().byName = record(); }

void dump() { log::write(log::Level::Info, dumper::dump(*state<Stores>().byName)); }

}  // namespace kx::data_mgr

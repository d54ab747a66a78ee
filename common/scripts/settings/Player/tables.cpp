#include "settings/any_table.hpp"

#include "settings/Player/AcupointServer.hpp"
#include "settings/Player/MenPai.hpp"
#include "settings/Player/MenPaiKongfu.hpp"
#include "settings/Player/Meridian.hpp"
#include "settings/Player/YueliLv.hpp"

namespace kx::settings {

namespace {

/// Shows the acupoints by meridian. There is nothing to load.
class AcupointsShown final : public AnyTable {
 public:
  std::string_view path() const override { return "Player/AcupointServer"; }
  std::string_view name() const override { return "AcupointServer"; }
  std::size_t size() const override { return Meridian.size(); }
  bool has(int id) const override { return !AcupointServer[id].empty(); }
  Value toValue(std::optional<int> id) const override {
    const RecordRef made = record();
    for (const MeridianRow& meridian : Meridian) {
      const RecordRef acupoints = record();
      for (const AcupointRow& acupoint : AcupointServer[meridian.id]) acupoints->append(kx::toValue(acupoint));
      made->set(meridian.id, acupoints);
    }
    return id ? made->get(*id) : Value(made);
  }

  void open(const std::vector<std::string>&, Mistakes&) override {}
  std::size_t files() const override { return 0; }
  void read(std::size_t, Mistakes&) override {}
  void close(Mistakes&) override {}
  void follow(const FindsRow&, Mistakes&) override {}
};

}  // namespace

Tables playerTables() {
  Tables list = listOf(Acupoint, MenPaiKongfu, MenPai, MenPaiStudyTour, Meridian, YueliLv, StudyTourLv);
  list.push_back(std::make_unique<AcupointsShown>());
  return list;
}

}  // namespace kx::settings

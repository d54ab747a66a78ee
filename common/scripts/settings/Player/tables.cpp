#include "settings/any_table.hpp"

#include "settings/Player/AcupointServer.hpp"
#include "settings/Player/MenPai.hpp"
#include "settings/Player/MenPaiKongfu.hpp"
#include "settings/Player/Meridian.hpp"
#include "settings/Player/YueliLv.hpp"

namespace kx::settings {

namespace {

/// The acupoints by meridian, for dumps only.
class AcupointsShown final : public AnyTable {
 public:
  AcupointsShown() : AnyTable("Player/AcupointServer") {}

  std::size_t size() const override { return Meridian.size(); }
  bool has(const RowKey& key) const override { return !AcupointServer[key.numbers[0]].empty(); }
  Value toValue(std::optional<int> id) const override {
    const RecordRef made = record();
    for (const MeridianRow& meridian : Meridian) {
      const RecordRef acupoints = record();
      for (const AcupointRow& acupoint : AcupointServer[meridian.id]) acupoints->append(kx::toValue(acupoint));
      made->set(meridian.id, acupoints);
    }
    return id ? made->get(*id) : Value(made);
  }
};

}  // namespace

Tables playerTables() {
  Tables list = listOf(Meridian, Acupoint, MenPaiKongfu, MenPai, MenPaiStudyTour, YueliLv, StudyTourLv);
  list.push_back(std::make_unique<AcupointsShown>());
  return list;
}

}  // namespace kx::settings

/*
 * Checks that lasers take over the settings kept in a storage, and that a changed filter level or
 * shake warning is stored only after a laser has accepted it. A test plays the lasers: it connects
 * them, takes the writes the service has caused, answers them and reports the view each laser
 * shows. Writes collect in the fixture until they are taken, so an expected list holds just what
 * was caused since the last time.
 */
#include "devices/services/devices/LaserSettingsService.h"

#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/services/tests/DeviceManagerFixture.h"

using namespace Kavrel::Orvo;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Storage : ILaserSettingsStorage {
  LaserSettings Settings{.ShakeWarningEnabled = false, .FilterLevel = DeviceFilter::Medium};

  LaserSettings GetLaserSettings() const override { return Settings; }
  void SetLaserSettings(LaserSettings const& settings) override {
    // The new value is in place before the event fires, so a handler that reads the storage sees
    // it. Storing equal settings raises no event.
    if (std::exchange(Settings, settings) != settings) LaserSettingsChanged();
  }
};

class LaserSettingsServiceTest : public DeviceManagerFixture {
 protected:
  void ConnectLaser(std::int32_t serialNumber) {
    List(serialNumber, DetectorTypes::OrvoTel, DetectorState::Connected, {{Property::Type, UnitType::Laser}});
  }
  // What was written since the last call, as "device: function.property = value". The lasers accept or refuse it.
  std::vector<std::string> AnswerWrites(bool isAccepted = true) {
    std::vector<std::string> texts;
    // The list is emptied before the first answer, so a write that an answer sets off is kept for
    // the next call.
    for (auto const& write : std::exchange(Writes, {})) {
      texts.push_back(QString("%1: %2.%3 = %4")
                          .arg(write.Unit)
                          .arg(static_cast<int>(write.Function))
                          .arg(write.Update.PropertyId)
                          .arg(write.Value())
                          .toStdString());
      write.Answer(isAccepted);
    }
    return texts;
  }
  void ReportView(std::size_t slot, DeviceView view) {
    Slot(slot).Selected()->Function<View>()->UpdateControl(
        {{View::Property::ViewId, {{Action::Step, static_cast<std::int8_t>(view)}}}});
  }

  Storage Stored;
  LaserSettingsService Service{Manager, Stored};  // created before the slots, as in programs
};

TEST_F(LaserSettingsServiceTest, EveryLaserFollowsTheStoredSettings) {
  Manager.Configure(DevicePriority::None, {{"A", {DetectorTypes::OrvoTel}}, {"B", {DetectorTypes::OrvoTel}}});
  ConnectLaser(1);
  Slot(0).Select(1);
  EXPECT_THAT(AnswerWrites(), ElementsAre("1: 0.1 = 2", "1: 100.3 = 1", "1: 8.3 = 3"));

  Service.SetFilterLevels(DeviceFilter::High);
  // Not stored yet: the level goes from Medium to High only when the laser accepts the write.
  EXPECT_EQ(Stored.Settings.FilterLevel, DeviceFilter::Medium);
  AnswerWrites();
  EXPECT_EQ(Stored.Settings.FilterLevel, DeviceFilter::High);

  std::vector<std::int32_t> failed;
  auto const warning =
      Service.SetShakeWarningFailed.Subscribe([&](std::int32_t laser, bool) { failed.push_back(laser); });
  Service.SetShakeWarnings(true);
  // A refused write names the laser in the event and leaves the stored value as it was.
  AnswerWrites(false);
  EXPECT_THAT(failed, ElementsAre(1));
  EXPECT_FALSE(Stored.Settings.ShakeWarningEnabled);
}

TEST_F(LaserSettingsServiceTest, TheViewChosenOnOneLaserShowsOnAll) {
  Manager.Configure(DevicePriority::None, {{"A", {DetectorTypes::OrvoTel}}, {"B", {DetectorTypes::OrvoTel}}});
  for (int laser : {1, 2}) {
    ConnectLaser(laser);
    Slot(static_cast<std::size_t>(laser - 1)).Select(laser);
  }
  for (std::size_t slot : {0, 1}) ReportView(slot, DeviceView::LaserTilt);
  AnswerWrites();
  ReportView(0, DeviceView::LaserBatteryInfo);
  // The battery view is not passed on to the other laser.
  EXPECT_THAT(AnswerWrites(), IsEmpty());
  ReportView(0, DeviceView::LaserTiltRing);
  EXPECT_THAT(AnswerWrites(), ElementsAre("2: 8.3 = 5"));
  EXPECT_EQ(Stored.Settings.DeviceView, DeviceView::LaserTiltRing);
  // A late report of the old view must not count as a choice, or laser 1 would be sent back to it.
  ReportView(1, DeviceView::LaserTilt);  // this laser is slower
  ReportView(1, DeviceView::LaserTiltRing);
  EXPECT_THAT(AnswerWrites(), IsEmpty());

  // The user changes the view faster than the other laser follows.
  ReportView(0, DeviceView::LaserSystemInfo);
  ReportView(0, DeviceView::LaserConfig);
  // Taken by hand, because laser 2 has to report the first view while the write of the second is
  // still open.
  auto const writes = std::exchange(Writes, {});
  ASSERT_EQ(writes.size(), 2u);
  writes[0].Answer(true);
  ReportView(1, DeviceView::LaserSystemInfo);
  writes[1].Answer(true);
  ReportView(1, DeviceView::LaserConfig);
  EXPECT_THAT(AnswerWrites(), IsEmpty());
  EXPECT_EQ(Stored.Settings.DeviceView, DeviceView::LaserConfig);
}

}  // namespace

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "configuration/TimeAndDateManager.h"
#include "foundation/AssetsManager.h"
#include "system/settings/TimeAndDateSettingsVM.h"

namespace Kavrel::Orvo {
namespace {

class TimeAndDateSettingsTest : public testing::Test, public TimeAndDateManager {
 protected:
  QDateTime GetCurrentSystemTime() const override { return {QDate(2024, 1, 31), QTime(14, 7, 9)}; }
  QList<QByteArray> GetAvailableTimezones() const override { return {"Asia/Calcutta", "America/St_Johns", "UTC"}; }
  QTimeZone GetCurrentSystemTimeZone() const override { return QTimeZone("Europe/Stockholm"); }
  bool IsSyncEnabled() const override { return IsAutomatic; }
  void SetSyncEnabled(bool value) override { IsAutomatic = value; }
  void SetTimezone(QTimeZone const& zone) override { Passed << zone.id(); }
  void SetTimeAndDate(QDate date, QTime time) override { Passed << date.toString(Qt::ISODate) + ' ' + time.toString(); }

  bool IsAutomatic = false;
  QStringList Passed;
  QTemporaryDir Folder;
  Lexicon Texts{AssetsManager::Folder() + "/texts", "en-us"};
  UnitAndResolutionHandler Units;
  ConfigManager Config{Folder.path()};
  SettingsManager Settings{Config, Units, Texts};
  TimeAndDateSettingsVM Page{*this, Settings};
};

TEST_F(TimeAndDateSettingsTest, SortsTheZonesAndSetsTheChosenOneAtOnce) {
  Page.OnEnter();
  QStringList zones;
  for (auto const& zone : Page.Timezones) zones << zone->Location() + ' ' + zone->GMTReference();
  EXPECT_EQ(zones.join(", "), "Newfoundland GMT-03:30, UTC GMT+00:00, Europe/Stockholm GMT+01:00, Kolkata GMT+05:30");
  EXPECT_EQ(Page.CurrentTimezone(), Page.Timezones.At(2));
  Page.SetCurrentTimezone(Page.Timezones.At(3));
  EXPECT_EQ(Passed, QStringList(QTimeZone("Asia/Calcutta").id()));  // Qt 6.8 calls it Asia/Kolkata
}

TEST_F(TimeAndDateSettingsTest, SetsOnlyAChangedValidDateAndOnlyInManualMode) {
  Page.OnExit();
  Page.SetCurrentMonth(2);
  EXPECT_FALSE(Page.HasValidDate());
  Page.OnExit();
  EXPECT_EQ(Passed, QStringList());
  Page.SetCurrentDay(29);
  Page.OnExit();
  Page.OnExit();
  EXPECT_EQ(std::exchange(Passed, {}), QStringList({"Europe/Stockholm", "2024-02-29 14:07:09"}));

  Page.OnEnter();
  Page.SetCurrentHour(3);
  Page.SetIsSyncEnabled(true);
  Page.OnExit();
  EXPECT_EQ(Passed, QStringList("Europe/Stockholm"));
}

}  // namespace
}  // namespace Kavrel::Orvo

// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include "system/settings/DateFormatSettingsVM.h"
#include "system/settings/TimeZoneInfoVM.h"

namespace Kavrel::Orvo {

class TimeAndDateManager;

// The page on which the display unit's date, time and zone are set. The zone is set at once, date and time when the
// page is left. No menu lists it while no host lets the application set the clock.
class TimeAndDateSettingsVM : public SideMenuItemBase {
  Q_OBJECT
  VIEW("Orvo/System/TimeAndDateSettings.qml")
  NOTIFIED(int, CurrentYear)
  NOTIFIED(int, CurrentMonth)
  NOTIFIED(int, CurrentDay)
  NOTIFIED(int, CurrentHour)
  NOTIFIED(int, CurrentMinute)
  NOTIFIED(int, CurrentSecond)
  NOTIFIED_READONLY(bool, HasValidDate)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Timezones READ GetTimezones CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::TimeZoneInfoVM* CurrentTimezone READ CurrentTimezone WRITE SetCurrentTimezone NOTIFY
                 CurrentTimezoneChanged)
  Q_PROPERTY(bool IsSyncEnabled READ IsSyncEnabled WRITE SetIsSyncEnabled NOTIFY IsSyncEnabledChanged)
  Q_PROPERTY(Kavrel::Orvo::DateFormatSettingsVM* DateFormat READ DateFormat CONSTANT)
  // Chooses the present date and time.
  COMMAND(SetDateAndTimeCommand, [this] { ChooseNow(); })

 public:
  TimeAndDateSettingsVM(TimeAndDateManager& manager, SettingsManager& settings);

  QString Description() const override;
  void OnEnter() override;
  void OnExit() override;

  ObjectListModel<TimeZoneInfoVM> Timezones;  // by their offsets
  TimeZoneInfoVM* CurrentTimezone() const { return m_CurrentTimezone; }
  void SetCurrentTimezone(TimeZoneInfoVM* zone);
  bool IsSyncEnabled() const;
  void SetIsSyncEnabled(bool value);
  DateFormatSettingsVM* DateFormat() { return &m_DateFormat; }

  Q_SIGNAL void CurrentTimezoneChanged();
  Q_SIGNAL void IsSyncEnabledChanged();

 private:
  ObjectListModelBase* GetTimezones() { return &Timezones; }
  void Initialize();
  void ChooseNow();
  TimeZoneInfoVM& FindOrAdd(QTimeZone const& zone);
  QDate ChosenDate() const { return {CurrentYear(), CurrentMonth(), CurrentDay()}; }
  QTime ChosenTime() const { return {CurrentHour(), CurrentMinute(), CurrentSecond()}; }

  TimeAndDateManager& m_Manager;
  SettingsManager const& m_Settings;
  DateFormatSettingsVM m_DateFormat;
  TimeZoneInfoVM* m_CurrentTimezone = nullptr;
  std::pair<QDate, QTime> m_Initial;
  Subscription m_Validation;
};

}  // namespace Kavrel::Orvo

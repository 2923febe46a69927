#include "system/settings/TimeAndDateSettingsVM.h"

#include "configuration/TimeAndDateManager.h"
#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {

TimeAndDateSettingsVM::TimeAndDateSettingsVM(TimeAndDateManager& manager, SettingsManager& settings)
    : SideMenuItemBase("TimeAndDate", "Icon.Settings.Datetime", "Settings_TimeAndDate"),
      m_Manager(manager),
      m_Settings(settings),
      m_DateFormat(settings) {
  std::vector<std::unique_ptr<TimeZoneInfoVM>> zones;
  for (QByteArray const& id : manager.GetAvailableTimezones()) {
    if (QTimeZone const zone(id); zone.isValid()) zones.push_back(std::make_unique<TimeZoneInfoVM>(zone));
  }
  std::ranges::stable_sort(zones, {}, [](auto const& zone) { return zone->BaseOffset; });
  Timezones.Reset(std::move(zones));
  m_Validation = SubscribePropertyChanged([this](NotifyPropertyChangedBase&, QLatin1StringView name) {
    SetHasValidDate(ChosenDate().isValid() && ChosenTime().isValid());
    if (name != QLatin1StringView("Description")) RefreshDescription();
  });
  connect(&m_DateFormat, &DateFormatSettingsVM::FormatChanged, this, &SideMenuItemBase::RefreshDescription);
  Initialize();
}

QString TimeAndDateSettingsVM::Description() const {
  FormatArgument const now(m_Manager.GetCurrentSystemTime());
  return now.ToText(m_Settings.DateFormat()) + " - " + now.ToText(m_Settings.TimeFormat());
}

void TimeAndDateSettingsVM::OnEnter() { Initialize(); }

void TimeAndDateSettingsVM::Initialize() {
  ChooseNow();
  m_Initial = {ChosenDate(), ChosenTime()};
  SetField(m_CurrentTimezone, &FindOrAdd(m_Manager.GetCurrentSystemTimeZone()), "CurrentTimezone");
  NotifyPropertyChanged("IsSyncEnabled");
}

void TimeAndDateSettingsVM::OnExit() {
  SideMenuItemBase::OnExit();
  if (IsSyncEnabled()) return m_Manager.SetTimezone(m_CurrentTimezone->TimeZone);
  std::pair const chosen(ChosenDate(), ChosenTime());
  if (chosen == m_Initial || !HasValidDate()) return;
  m_Initial = chosen;  // OnExit may be called again later, which must not set the clock back
  m_Manager.SetTimezone(m_CurrentTimezone->TimeZone);
  m_Manager.SetTimeAndDate(chosen.first, chosen.second);
}

void TimeAndDateSettingsVM::ChooseNow() {
  QDateTime const now = m_Manager.GetCurrentSystemTime();
  SetCurrentYear(now.date().year());
  SetCurrentMonth(now.date().month());
  SetCurrentDay(now.date().day());
  SetCurrentHour(now.time().hour());
  SetCurrentMinute(now.time().minute());
  SetCurrentSecond(now.time().second());
}

TimeZoneInfoVM& TimeAndDateSettingsVM::FindOrAdd(QTimeZone const& zone) {
  auto added = std::make_unique<TimeZoneInfoVM>(zone);
  int position = 0;
  for (auto const& listed : Timezones) {
    if (listed->TimeZone.id() == zone.id()) return *listed;
    if (listed->BaseOffset <= added->BaseOffset) ++position;
  }
  return Timezones.Insert(position, std::move(added));
}

void TimeAndDateSettingsVM::SetCurrentTimezone(TimeZoneInfoVM* zone) {
  if (!zone || zone == m_CurrentTimezone) return;
  m_Manager.SetTimezone(zone->TimeZone);
  SetField(m_CurrentTimezone, zone, "CurrentTimezone");
}

bool TimeAndDateSettingsVM::IsSyncEnabled() const { return m_Manager.IsSyncEnabled(); }

void TimeAndDateSettingsVM::SetIsSyncEnabled(bool value) {
  m_Manager.SetSyncEnabled(value);
  NotifyPropertyChanged("IsSyncEnabled");
}

}  // namespace Kavrel::Orvo

#pragma once

#include <QDateTime>
#include <QTimeZone>

namespace Kavrel::Orvo {

// Date, time and time zone of the display unit. The operating system owns its clock and keeps it right, so whatever
// is set here changes nothing. A system that lets the application set its clock overrides this.
class TimeAndDateManager {
 public:
  virtual ~TimeAndDateManager() = default;

  virtual QDateTime GetCurrentSystemTime() const { return QDateTime::currentDateTime(); }
  virtual QList<QByteArray> GetAvailableTimezones() const { return QTimeZone::availableTimeZoneIds(); }
  virtual QTimeZone GetCurrentSystemTimeZone() const { return QTimeZone::systemTimeZone(); }
  virtual bool IsSyncEnabled() const { return true; }

  virtual void SetSyncEnabled(bool) {}
  virtual void SetTimezone(QTimeZone const&) {}
  virtual void SetTimeAndDate(QDate, QTime) {}
};

}  // namespace Kavrel::Orvo

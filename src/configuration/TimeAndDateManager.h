#pragma once

#include <QDateTime>
#include <QTimeZone>

namespace Kavrel::Orvo {

// Date, time and time zone of the display unit. The operating system owns its clock and keeps it right, so whatever
// is set here changes nothing.
struct TimeAndDateManager {
  static QDateTime GetCurrentSystemTime() { return QDateTime::currentDateTime(); }
  static QList<QByteArray> GetAvailableTimezones() { return QTimeZone::availableTimeZoneIds(); }
  static QTimeZone GetCurrentSystemTimeZone() { return QTimeZone::systemTimeZone(); }
  static bool IsSyncEnabled() { return true; }
  // Whether a time such as "2024-2-29 14:07:09" exists.
  static bool ValidateTimeAndDate(QString const& text) {
    return QDateTime::fromString(text, QStringLiteral("yyyy-M-d H:m:s")).isValid();
  }

  static void SetSyncEnabled(bool) {}
  static void SetTimezone(QTimeZone const&) {}
  static void SetTimeAndDate(QDateTime const&) {}
};

}  // namespace Kavrel::Orvo

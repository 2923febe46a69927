// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include <QObject>
#include <QTimeZone>

#include "gui/framework/ForViews.h"

namespace Kavrel::Orvo {

// One row of the list of time zones.
class TimeZoneInfoVM : public QObject {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QString Location READ Location CONSTANT)
  Q_PROPERTY(QString GMTReference READ GMTReference CONSTANT)
  Q_PROPERTY(QString LongName READ LongName CONSTANT)
  Q_PROPERTY(QString DisplayString READ DisplayString CONSTANT)

 public:
  explicit TimeZoneInfoVM(QTimeZone const& zone)
      : TimeZone(zone), BaseOffset(zone.standardTimeOffset(QDateTime::currentDateTimeUtc())) {}

  QTimeZone const TimeZone;
  int const BaseOffset;  // seconds, without daylight saving time

  // The id for a zone without a well-known name.
  QString Location() const;
  // Such as "GMT-03:30".
  QString GMTReference() const;
  QString LongName() const { return TimeZone.displayName(QTimeZone::StandardTime, QTimeZone::LongName); }
  QString DisplayString() const { return Location() + " (" + GMTReference() + ", " + LongName() + ')'; }
};

}  // namespace Kavrel::Orvo

#pragma once

#include "persistence/session/Session.h"

namespace Kavrel::Orvo {

// What the clock that gave the session's Timestamp showed at that time, as a local time. The display unit may have
// another time zone now.
inline QDateTime ByFinishingClock(Session const& session, QDateTime const& time) {
  auto const& finished = session.Timestamp();
  qint64 const shift = finished ? finished->secsTo(QDateTime(finished->date(), finished->time())) : 0;
  return time.toLocalTime().addSecs(shift);
}

}  // namespace Kavrel::Orvo

#pragma once

#include <vector>

#include "devices/bus/vexa/VexaResponse.h"

namespace Kavrel::Orvo::Vexa {

// Finds the replies of devices in a stream of bytes, however the stream is cut into pieces. After a damaged frame, the
// search continues behind its start character, so no other frame is lost.
class Round {
 public:
  std::vector<VexaResponse> Replies;  // since the last Clear
  // Whether the last answer arrived in part only.
  bool HasRest() const { return !m_Unread.isEmpty(); }
  // Why bytes were left out since the last whole frame, for the log.
  enum class Fault { None, UnknownFormat, Damaged } Fault = Fault::None;

  void Feed(QByteArrayView bytes);

  // Whether the last device has answered.
  bool IsFinished() const { return !Replies.empty() && !(Replies.back().Flags & C1C2::MOMU); }

  // Call before a new request. Devices send only when asked, so the rest of an unfinished frame never arrives.
  void Clear() {
    Replies.clear();
    m_Unread.clear();
  }

 private:
  QByteArray m_Unread;
};

}  // namespace Kavrel::Orvo::Vexa

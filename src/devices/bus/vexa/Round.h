#pragma once

#include <vector>

#include "devices/bus/vexa/VexaResponse.h"

namespace Kavrel::Orvo::Vexa {

// Finds the replies of devices in a stream of bytes, however the stream is cut into pieces. After a damaged frame, the
// search continues behind its start character, so no other frame is lost.
class Round {
 public:
  std::vector<VexaResponse> Replies;  // since the last Clear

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

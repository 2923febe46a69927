#include "devices/bus/vexa/Round.h"

#include "foundation/Log.h"

namespace Kavrel::Orvo::Vexa {

void Round::Feed(QByteArrayView bytes) {
  m_Unread.append(bytes.data(), bytes.size());
  QByteArrayView rest(m_Unread);
  while (!rest.isEmpty()) {
    if (rest[0] != SRecord::Response && rest[0] != SRecord::BinaryResponse) {
      if (Fault == Fault::None) Fault = Fault::UnknownFormat;
      rest = rest.sliced(1);
      continue;
    }
    auto const [state, record, size] = SRecord::Decode(rest);
    if (state == SRecord::State::Unfinished) break;
    if (state == SRecord::State::Damaged) {
      Log::Debug("Vexa", u"Damaged frame");
      Fault = Fault::Damaged;
      rest = rest.sliced(1);
      continue;
    }
    Fault = Fault::None;
    if (auto response = VexaResponse::Decode(record)) Replies.push_back(std::move(*response));
    rest = rest.sliced(size);
  }
  m_Unread.remove(0, m_Unread.size() - rest.size());
}

}  // namespace Kavrel::Orvo::Vexa

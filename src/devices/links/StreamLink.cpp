/*
 * Carries bytes between a host socket and a device's bus on two threads. The reader thread
 * connects, then passes on what it reads until the stream ends; the link's worker writes what the
 * bus sends. The interface learns of success, failure and the end through posted messages.
 */
#include "devices/links/StreamLink.h"

#include "foundation/Log.h"

namespace Kavrel::Orvo {

StreamLink::StreamLink(char const* module, InprocContext& context, QString const& address, Actor& busInterface,
                       SocketMaker makeSocket)
    : LinkBase(module, context, address, ProtocolHint::Vexa),
      m_Interface(busInterface),
      m_MakeSocket(std::move(makeSocket)) {}

void StreamLink::Open() {
  m_Reader = std::jthread([this] { ConnectAndRead(); });
}

void StreamLink::ShutDown() {
  {
    std::lock_guard const lock(m_Mutex);
    m_IsShutDown = true;
    if (m_Stream) m_Stream->Close();
  }
  // Joined outside the lock, because the reader takes the same mutex in TryToConnect and could
  // otherwise never finish.
  if (m_Reader.joinable()) m_Reader.join();
  LinkBase::ShutDown();
}

void StreamLink::ConnectAndRead() {
  if (auto const error = TryToConnect(); error != ErrorCode::None) {
    return m_Interface.Post(std::make_shared<LinkConnectFail>(LinkId, error));
  }
  m_Interface.Post(std::make_shared<LinkConnected>(LinkId));
  constexpr qsizetype MaxPiece = 1500;
  while (auto data = m_Stream->Read(MaxPiece)) {
    Log::Trace(Module(), u"{0}: received {1}", SocketAddress, QString(data->toHex(' ')));
    SendToBus(std::make_shared<SerialDataMessage>(std::move(*data)));
  }
  m_Interface.Post(std::make_shared<LinkDisconnected>(LinkId));
}

ErrorCode StreamLink::TryToConnect() {
  // Without a maker the link was built on a stream that is already open.
  if (!m_MakeSocket) return ErrorCode::None;
  for (int attempt = 1; attempt <= CONNECT_TRY_COUNT; ++attempt) {
    Log::Debug(Module(), u"{0}: attempt {1} to connect", SocketAddress, attempt);
    auto socket = m_MakeSocket();
    if (!socket) break;
    {
      std::lock_guard const lock(m_Mutex);
      // A socket stored after the shutdown would never be closed by it, and the join would wait
      // for its reads.
      if (m_IsShutDown) break;
      m_Stream = std::move(socket);
    }
    if (m_Stream->Connect()) return ErrorCode::None;
    if (m_Stream->IsPairingRefused()) return ErrorCode::PairingRefused;  // don't ask the user again at once
  }
  return ErrorCode::ResourceUnavailable;
}

void StreamLink::OnMessage(MessagePtr const& message) {
  auto const* const serial = message->As<SerialDataMessage>();
  if (serial && !m_Stream->Write(serial->Data)) {
    Log::Debug(Module(), u"{0}: {1} bytes are lost, the connection has ended", SocketAddress, serial->Data.size());
  }
}

}  // namespace Kavrel::Orvo

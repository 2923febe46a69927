#pragma once

#include "devices/links/LinkBase.h"
#include "platform/Host.h"

namespace Kavrel::Orvo {

// What a link reports to its interface; the id is the link's.
struct LinkConnected : Message {
  explicit LinkConnected(std::int32_t linkId) : Message(linkId, 0) {}
};
struct LinkConnectFail : Message {
  LinkConnectFail(std::int32_t linkId, ErrorCode code) : Message(linkId, 0), Code(code) {}
  ErrorCode Code;
};
struct LinkDisconnected : Message {
  explicit LinkDisconnected(std::int32_t linkId) : Message(linkId, 0) {}
};

// A link that carries a byte stream, unchanged in both directions. Connecting and reading block, so they have a thread
// of their own; the link's worker writes.
class StreamLink : public LinkBase {
 public:
  // Makes the socket for one attempt to connect; null when there can be none. Called on the link's own thread.
  using SocketMaker = std::function<std::shared_ptr<HostSocket>()>;

  StreamLink(char const* module, InprocContext& context, QString const& address, Actor& busInterface,
             SocketMaker makeSocket);
  // Over a connection that is already open.
  StreamLink(char const* module, InprocContext& context, QString const& address, Actor& busInterface,
             std::shared_ptr<HostSocket> stream)
      : StreamLink(module, context, address, busInterface, SocketMaker()) {
    m_Stream = std::move(stream);
  }
  ~StreamLink() override { ShutDown(); }

  // Connects, then reads. Notifies the interface of the result, and of the end of the stream.
  void Open();
  void ShutDown() override;

 private:
  static constexpr int CONNECT_TRY_COUNT = 3;

  void OnMessage(MessagePtr const& message) override;
  void ConnectAndRead();
  // The reason of a failure, or None.
  ErrorCode TryToConnect();

  Actor& m_Interface;
  SocketMaker const m_MakeSocket;
  std::jthread m_Reader;

  std::mutex m_Mutex;  // guards changes of the members below
  std::shared_ptr<HostSocket> m_Stream;
  bool m_IsShutDown = false;
};

}  // namespace Kavrel::Orvo

/*
 * Takes TCP connections on a separate thread and turns each into a link. That thread waits in
 * Accept and posts a NewClient to the interface's own queue; HandleMessage then builds the
 * TCPLink, so links are added and removed there and not on the accepting thread. A unit connects
 * by itself, so a Connect request is answered with an error.
 */
#include "devices/links/tcp/TCPIPInterface.h"

namespace Kavrel::Orvo {
namespace {

struct NewClient : Message {
  explicit NewClient(std::shared_ptr<TcpSocket> client) : Message(0, 0), Client(std::move(client)) {}
  std::shared_ptr<TcpSocket> Client;
};

}  // namespace

TCPIPInterface::TCPIPInterface(InprocContext& context, QString const& address, std::uint16_t port)
    : InterfaceBase("TCP", AppIdFactory::TCP_INTERFACE_ID, context), m_Listener(address, port) {}

void TCPIPInterface::Start() {
  InterfaceBase::Start();
  m_Acceptor = std::jthread([this](std::stop_token const& stop) { Accept(stop); });
}

void TCPIPInterface::ShutDown() {
  if (m_Acceptor.joinable()) {
    // The stop request comes first, so that the accept that Close interrupts ends the loop instead
    // of being logged and retried. After the join no NewClient can be posted while the base shuts
    // down.
    m_Acceptor.request_stop();
    m_Listener.Close();
    m_Acceptor.join();
  }
  InterfaceBase::ShutDown();
}

void TCPIPInterface::Accept(std::stop_token const& stop) {
  while (!stop.stop_requested()) {
    if (auto client = m_Listener.Accept()) {
      Post(std::make_shared<NewClient>(std::move(client)));
    } else if (!stop.stop_requested()) {
      Log::Debug(Module(), u"A connection could not be taken");
      std::this_thread::sleep_for(std::chrono::milliseconds(100));  // the cause may persist
    }
  }
}

void TCPIPInterface::HandleMessage(MessagePtr const& message) {
  if (auto const* accepted = message->As<NewClient>()) {
    auto link = std::make_unique<TCPLink>(Context(), *this, accepted->Client);
    auto& opened = *link;
    Add(std::move(link));
    opened.Open();
  } else if (message->As<LinkDisconnected>()) {
    // Null when a Disconnect has already removed the link.
    if (auto* const link = GetLink(message->Id)) Remove(*link);
  } else if (auto const* disconnect = message->As<Disconnect>()) {
    // The path of such a link is its address.
    auto const found =
        std::ranges::find(Links(), disconnect->Path, [](auto const& link) { return link->SocketAddress; });
    if (found != Links().end()) Remove(**found);
    PostMessage(std::make_shared<DisconnectR>(disconnect->Id, disconnect->SequenceNumber));
  } else if (message->As<Connect>()) {
    PostMessage(std::make_shared<Error>(*message, ErrorCode::ConnectionFailed, "The unit has to connect itself"));
  }
}

}  // namespace Kavrel::Orvo

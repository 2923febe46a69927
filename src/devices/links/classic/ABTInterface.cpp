/*
 * Connects devices over classic Bluetooth, one after the other. OnConnect() queues a new link in
 * m_PendingLinks, of which only the front one is open. Once that link has connected or failed,
 * TakePending() removes it and opens the next. A connected link moves to the base class by Add(),
 * and its request is answered when it has started. Until then the request stays in the link's
 * ConnectMessage, so that a failure can be reported to the requester.
 */
#include "devices/links/classic/ABTInterface.h"

#include <QRegularExpression>

#include "devices/bus/messages/PropertyNames.h"

namespace Kavrel::Orvo {
namespace {

// Carries a pairing request from the broadcast receiver to HandleMessage(), so that it is decided
// in turn with the messages that change the queue.
struct PairingRequested : Message {
  explicit PairingRequested(QString address) : Message(0, 0), Address(std::move(address)) {}
  QString Address;
};

// The Bluetooth address in a path; empty for a path of another interface.
QString AddressOf(QString const& path) {
  // Only upper-case hexadecimal digits match. A failed match captures an empty text, which
  // OnConnect() refuses with InvalidConnectPath.
  static QRegularExpression const form("^classic,((?:[0-9A-F]{2}:){5}[0-9A-F]{2})$");
  return form.match(path).captured(1);
}

}  // namespace

ABTInterface::ABTInterface(InprocContext& context, Host& host)
    : InterfaceBase("AndroidBT", AppIdFactory::ABT_INTERFACE_ID, context), m_Host(host) {
  m_Host.SetBroadcastReceiver([this](BluetoothBroadcast const& broadcast) {
    if (auto const* adapter = std::get_if<BluetoothAdapterState>(&broadcast))
      Log::Debug(Module(), u"The Bluetooth adapter is in state {0}", adapter->State);
    else
      Post(std::make_shared<PairingRequested>(std::get<BluetoothPairingRequest>(broadcast).Address));
  });
}

void ABTInterface::ShutDown() {
  // The receiver captures `this`, so it is removed before anything is torn down. The pending links
  // were not handed over by Add() yet, hence they are shut down here.
  m_Host.SetBroadcastReceiver({});
  InterfaceBase::ShutDown();
  for (auto const& link : m_PendingLinks) link->ShutDown();
  m_PendingLinks.clear();
}

void ABTInterface::HandleMessage(MessagePtr const& message) {
  if (message->As<InterfaceAddedEv>()) {
    // The adapter must be on before links can be opened, so it is enabled as soon as the interface
    // has been added.
    if (!m_Host.IsBluetoothEnabled()) m_Host.EnableBluetooth();
  } else if (auto const connect = std::dynamic_pointer_cast<Connect const>(message)) {
    // Cast to a shared pointer, unlike the other messages, because the link keeps the request
    // beyond this call.
    OnConnect(connect);
  } else if (auto const* disconnect = message->As<Disconnect>()) {
    OnDisconnect(*disconnect);
  } else if (message->As<LinkConnected>()) {
    OnConnected(message->Id);
  } else if (auto const* failure = message->As<LinkConnectFail>()) {
    OnConnectFail(*failure);
  } else if (message->As<LinkDisconnected>()) {
    // A link that OnDisconnect() has already removed is not found, and its late report is ignored.
    if (auto* const link = GetLink(message->Id)) Drop(*link);
  } else if (auto const* pairing = message->As<PairingRequested>()) {
    OnPairingRequest(pairing->Address);
  }
}

// A path gets one link at most. While its link is pending, a second request is refused with
// ConnectionOngoing. If the link has been added, the request is answered at once with that link's
// id.
void ABTInterface::OnConnect(std::shared_ptr<Connect const> const& connect) {
  auto const isTo = [&](auto const& link) { return link->Path == connect->Path; };
  if (std::ranges::any_of(m_PendingLinks, isTo)) return Refuse(*connect, ErrorCode::ConnectionOngoing, connect->Path);
  if (auto const live = std::ranges::find_if(Links(), isTo); live != Links().end()) return Answer(*connect, **live);

  auto const address = AddressOf(connect->Path);
  if (address.isEmpty()) return Refuse(*connect, ErrorCode::InvalidConnectPath, connect->Path);
  Log::Debug(Module(), u"Setting up link to {0} / {1}", address, m_Host.BluetoothName(address));
  auto& link =
      m_PendingLinks.emplace_back(std::make_unique<ClassicLink>(Context(), *this, m_Host, address, connect->Path));
  link->ConnectMessage = connect;
  // A size of 1 means that the queue was empty. Otherwise another link is still connecting, and
  // TakePending() opens this one when its turn comes.
  if (m_PendingLinks.size() == 1) link->Open();
}

// Removes the link that has finished connecting, and starts the next.
std::unique_ptr<ClassicLink> ABTInterface::TakePending(std::int32_t linkId) {
  // Only the front link is open, so another id belongs to none that is connecting. The queue then
  // stays as it is, and the callers do nothing on null.
  if (m_PendingLinks.empty() || m_PendingLinks.front()->LinkId != linkId) return nullptr;
  auto link = std::move(m_PendingLinks.front());
  m_PendingLinks.pop_front();
  if (!m_PendingLinks.empty()) m_PendingLinks.front()->Open();
  return link;
}

void ABTInterface::OnConnected(std::int32_t linkId) {
  if (auto link = TakePending(linkId)) Add(std::move(link));
}

void ABTInterface::OnConnectFail(LinkConnectFail const& failure) {
  // The local pointer keeps the link alive while Refuse() uses its request and path; the link is
  // destroyed afterwards.
  if (auto const link = TakePending(failure.Id)) Refuse(*link->ConnectMessage, failure.Code, link->Path);
}

void ABTInterface::OnLinkStarted(ClassicLink& link) {
  InterfaceBase::OnLinkStarted(link);
  // The exchange clears ConnectMessage, which tells Drop() that this request has had its answer.
  Answer(*std::exchange(link.ConnectMessage, nullptr), link);
}

void ABTInterface::OnDisconnect(Disconnect const& disconnect) {
  auto const found = std::ranges::find(Links(), disconnect.Path, [](auto const& link) { return link->Path; });
  if (found == Links().end()) return Refuse(disconnect, ErrorCode::ResourceUnavailable, disconnect.Path);
  Drop(**found);
  PostMessage(std::make_shared<DisconnectR>(disconnect.Id, disconnect.SequenceNumber));
}

void ABTInterface::Drop(ClassicLink& link) {
  // The request is still there if the link was added but has not started. It is refused before
  // Remove(), while the link can still be read.
  if (link.ConnectMessage) Refuse(*link.ConnectMessage, ErrorCode::ConnectionFailed, link.Path);
  Remove(link);
}

// Other pairings are left to the system, which asks the user.
void ABTInterface::OnPairingRequest(QString const& address) {
  // A pairing is confirmed without asking if a connect to that address was requested. The links
  // still waiting in the queue count too.
  if (std::ranges::count(m_PendingLinks, address, [](auto const& link) { return link->Address; }) > 0) {
    m_Host.SetPairingConfirmation(address, true);
  }
}

void ABTInterface::Answer(Connect const& connect, ClassicLink const& link) {
  auto reply = std::make_shared<ConnectR>(connect.Id, connect.SequenceNumber);
  reply->LinkId = link.LinkId;
  reply->Resource = {connect.Target, {{Property::Path, link.Path}}};
  PostMessage(std::move(reply));
}

void ABTInterface::Refuse(Message const& request, ErrorCode code, QString const& text) {
  PostMessage(std::make_shared<Error>(request, code, text));
}

}  // namespace Kavrel::Orvo

#include "app/developer/TestInproc.h"

#include <QPointer>

#include "devices/bus/messages/Message.h"

namespace Kavrel::Orvo {
namespace {

// Logs each text that it receives, and sends its own to all its peers half a second later.
class QueueWorker : public Actor {
 public:
  enum Role { Publisher, Subscriber, Requester, Responder };

  QueueWorker(InprocContext& context, FrameLoop& frames, GUILogger& logger, Role role, QStringList const& addresses,
              QByteArray text = {})
      : Actor("TestInproc", context), m_Frames(frames), m_Logger(&logger), m_Role(role), m_Text(std::move(text)) {
    bool const binds = role == Publisher || role == Responder;
    for (QString const& address : addresses) {
      m_Peers.push_back(binds ? context.Bind(address, Queue()) : context.Connect(address, Queue()));
    }
    if (role == Publisher || role == Requester) AddTimer(Pause);
    StartThread();
  }
  ~QueueWorker() override { StopThread(); }

 private:
  static constexpr std::chrono::milliseconds Pause{500};

  void OnMessage(MessagePtr const& message) override {
    QString const line = "Received : " + QString::fromUtf8(message->As<SerialDataMessage>()->Data);
    m_Frames.Queue([logger = m_Logger, line] {
      if (logger) logger->Log(line);
    });
    if (m_Role != Subscriber) AddTimer(Pause);
  }
  void OnTimeout(int) override {
    for (PairSocket const& peer : m_Peers) peer.Send(std::make_shared<SerialDataMessage>(m_Text));
    if (m_Role == Publisher) AddTimer(Pause);
  }

  FrameLoop& m_Frames;
  QPointer<GUILogger> const m_Logger;
  Role const m_Role;
  QByteArray const m_Text;
  std::vector<PairSocket> m_Peers;
};

}  // namespace

TestInproc::TestInproc(FrameLoop& frames) {
  auto const start = [&](GUILogger& logger, QueueWorker::Role role, QStringList const& addresses, QByteArray text) {
    m_Workers.push_back(std::make_unique<QueueWorker>(m_Context, frames, logger, role, addresses, std::move(text)));
  };
  QStringList const subscribers{"inproc://pub_1", "inproc://pub_2"};
  start(LoggerPubSub, QueueWorker::Publisher, subscribers, "Hello from PUB");
  for (QString const& address : subscribers) start(LoggerPubSub, QueueWorker::Subscriber, {address}, {});
  start(LoggerReqResp, QueueWorker::Responder, {"inproc://req"}, "Answer from Responser");
  start(LoggerReqResp, QueueWorker::Requester, {"inproc://req"}, "Request data");
}

}  // namespace Kavrel::Orvo

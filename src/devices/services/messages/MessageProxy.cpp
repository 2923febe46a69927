#include "devices/services/messages/MessageProxy.h"

#include <cmath>

#include "foundation/Log.h"

namespace Kavrel::Orvo {

IMessageProxy::~IMessageProxy() {
  for (auto const& call : m_Calls) m_Frames.Cancel(call.Timeout);
}

void IMessageProxy::SendRequest(MessagePtr const& request, std::function<void(MessagePtr const&)> onDone) {
  auto const timeout = m_Frames.Queue(
      [this, request] { EndCall(std::make_shared<Error>(*request, ErrorCode::Timeout, "The unit does not answer")); },
      AnswerTimeout);
  m_Calls.push_back({request, std::move(onDone), timeout});
  SendMessage(request);
}

void IMessageProxy::Receive(MessagePtr const& message) {
  // If a handler fails, the others still get the message.
  MessageReceived.RaiseEach([](auto const& error) { Log::Exception("Application", error); }, message);
  EndCall(message);
}

void IMessageProxy::EndCall(MessagePtr const& answer) {
  auto const call = std::ranges::find_if(m_Calls, [&](Call const& waiting) {
    return waiting.Request->Id == answer->Id && waiting.Request->SequenceNumber == answer->SequenceNumber;
  });
  if (call == m_Calls.end()) return;
  m_Frames.Cancel(call->Timeout);
  auto const onDone = std::move(call->OnDone);
  m_Calls.erase(call);
  onDone(answer);
}

void IMessageProxy::SetProperty(std::int32_t serialNumber, QString const& name, PropertyValue const& value,
                                std::function<void(bool)> onDone) {
  auto const write =
      std::make_shared<Write>(AppId(), GetNextSequenceNumber(), serialNumber, PropertyCollection{{name, value}});
  SendRequest(write, [name, onDone = std::move(onDone)](MessagePtr const& answer) {
    auto const* const reply = answer->As<WriteR>();
    auto const* const error = answer->As<Error>();
    if (error && error->Code == ErrorCode::ResourceUnavailable)  // it gets its mode when it returns
      Log::Info("Application", u"{0} was not written: {1}", name, error->Text);
    else if (!reply)
      Log::Warn("Application", u"{0} was not written: {1}", name, error ? error->Text : QString());
    auto const* const written = reply ? reply->Values.Get(name) : nullptr;
    // A vibration probe adds the reason: "Error=Time out".
    onDone(written && !written->ToString().startsWith(u"error", Qt::CaseInsensitive));
  });
}

MessageProxy::MessageProxy(FrameLoop& frames, InprocContext& context)
    : IMessageProxy(frames, AppIdFactory::Next(), static_cast<std::uint32_t>(AppIdFactory::Next())),
      m_Socket(context.Connect(InprocConfig::ResourceManager, m_Queue)),
      m_LastFrame(frames.Time()),
      m_Frame(frames.Frame.Subscribe([this] { OnFrame(); })) {}

void MessageProxy::OnFrame() {
  double const now = Frames().Time();
  auto const frames = std::lround((now - std::exchange(m_LastFrame, now)) * FrameLoop::FramesPerSecond);
  for (auto count = std::max(frames, 1L); count > 0; --count) {
    auto const message = m_Queue.TryTake();
    if (!message) return;
    Receive(message);
  }
}

SandboxMessageProxy::SandboxMessageProxy(IMessageProxy& parent)
    : IMessageProxy(parent.Frames(), AppIdFactory::Next(), 47806),
      m_Parent(parent),
      m_Messages(parent.MessageReceived.Subscribe([this](MessagePtr const& message) {
        if (message->Id == 0 || message->Id == AppId()) Receive(message);
      })) {}

void SandboxMessageProxy::SendMessage(MessagePtr message) {
  if (message->Id == AppId()) m_Parent.SendMessage(std::move(message));
}

}  // namespace Kavrel::Orvo

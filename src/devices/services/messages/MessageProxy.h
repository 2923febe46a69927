#pragma once

#include <list>

#include "devices/bus/catalogue/AppIdFactory.h"
#include "devices/bus/inproc/InprocContext.h"
#include "platform/FrameLoop.h"

namespace Kavrel::Orvo {

// How code on the main thread talks to the devices: requests go out under the proxy's id and numbers, and every answer
// and event comes back through MessageReceived.
class IMessageProxy {
 public:
  static constexpr double AnswerTimeout = 30;  // s; the slowest protocol retries for 7 s and more

  virtual ~IMessageProxy();

  virtual void SendMessage(MessagePtr message) = 0;
  std::int32_t AppId() const { return m_AppId; }
  std::int32_t GetNextSequenceNumber() { return static_cast<std::int32_t>(m_SequenceNumber++); }
  FrameLoop& Frames() const { return m_Frames; }

  Event<MessagePtr const&> MessageReceived;

  // Sends the request and calls onDone once with its answer, or with an Error with the code Timeout.
  void SendRequest(MessagePtr const& request, std::function<void(MessagePtr const&)> onDone);

  // Writes one property of a device and reports whether the device accepted it.
  void SetProperty(std::int32_t serialNumber, QString const& name, PropertyValue const& value,
                   std::function<void(bool)> onDone);

 protected:
  IMessageProxy(FrameLoop& frames, std::int32_t appId, std::uint32_t firstSequenceNumber)
      : m_Frames(frames), m_AppId(appId), m_SequenceNumber(firstSequenceNumber) {}

  // Raises MessageReceived and ends the call that waits for the message.
  void Receive(MessagePtr const& message);

 private:
  void EndCall(MessagePtr const& answer);

  struct Call {
    MessagePtr Request;
    std::function<void(MessagePtr const&)> OnDone;
    FrameLoop::Ticket Timeout;
  };

  FrameLoop& m_Frames;
  std::int32_t const m_AppId;
  std::uint32_t m_SequenceNumber;  // may wrap
  std::list<Call> m_Calls;
};

// The application's own proxy, connected to the resource manager, which must exist. It delivers one message a frame.
// After a late frame it delivers as many as there were frames missed; otherwise the queue would grow on a slow machine.
class MessageProxy : public IMessageProxy {
 public:
  MessageProxy(FrameLoop& frames, InprocContext& context);

  void SendMessage(MessagePtr message) override { m_Socket.Send(std::move(message)); }
  // From now on, messages are dropped.
  void Disconnect() { m_Socket = {}; }

 private:
  void OnFrame();

  BlockingQueue m_Queue;
  PairSocket m_Socket;
  double m_LastFrame;
  Subscription m_Frame;
};

// Receives only the answers to its own requests, and messages for all.
class SandboxMessageProxy : public IMessageProxy {
 public:
  explicit SandboxMessageProxy(IMessageProxy& parent);

  // Drops messages with the id of another sender.
  void SendMessage(MessagePtr message) override;

 private:
  IMessageProxy& m_Parent;
  Subscription m_Messages;
};

}  // namespace Kavrel::Orvo

#pragma once

#include "platform/Host.h"

namespace Kavrel::Orvo {

// A serial connection over the socket that the Bluetooth service hands out.
class RfcommSocket : public HostSocket {
 public:
  struct State;

  // One attempt to connect. Destroying it ends the wait of Connect, as a failure unless it has got a socket.
  class Request {
   public:
    explicit Request(std::shared_ptr<State> state) : m_State(std::move(state)) {}
    Request(Request const&) = delete;
    ~Request();
    void Accept(int descriptor);  // keeps a duplicate
    void RefusePairing();

   private:
    std::shared_ptr<State> const m_State;
  };

  explicit RfcommSocket(std::function<void(std::shared_ptr<Request>)> connect);
  ~RfcommSocket() override;

  bool Connect() override;
  bool IsPairingRefused() const override;
  void Close() override;
  std::optional<QByteArray> Read(qsizetype size) override;
  bool Write(QByteArray const& data) override;

 private:
  bool WaitFor(short events) const;

  std::function<void(std::shared_ptr<Request>)> const m_Connect;
  std::shared_ptr<State> const m_State;
};

}  // namespace Kavrel::Orvo

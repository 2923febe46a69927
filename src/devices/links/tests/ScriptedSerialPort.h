/*
 * Stands in for a Bluetooth line with a device at its far end. What the application writes is
 * answered at once by a scripted unit, and the answer waits in the shared port until a read takes
 * it. Closing the port wakes blocked readers and ends the line for good.
 */
#pragma once

#include "devices/bus/tests/ScriptedVexaUnit.h"
#include "platform/Host.h"

namespace Kavrel::Orvo {

// The data that a device has sent over classic Bluetooth.
struct SerialPort {
  std::mutex Mutex;
  std::condition_variable Change;
  QByteArray Sent;
  bool IsClosed = false;

  void Close() {
    std::lock_guard const lock(Mutex);
    IsClosed = true;
    Change.notify_all();
  }
};

class ScriptedSocket : public HostSocket {
 public:
  enum class Answer { Yes, No, Refused, Never };
  ScriptedSocket(std::shared_ptr<SerialPort> port, Answer answer) : m_Port(std::move(port)), m_Answer(answer) {}

  bool Connect() override {
    // With nothing written yet, this blocks until the port is closed; the connect then fails.
    if (m_Answer == Answer::Never) Read(0);
    return m_Answer == Answer::Yes;
  }
  bool IsPairingRefused() const override { return m_Answer == Answer::Refused; }
  void Close() override { m_Port->Close(); }
  std::optional<QByteArray> Read(qsizetype) override {
    std::unique_lock lock(m_Port->Mutex);
    m_Port->Change.wait(lock, [this] { return m_Port->IsClosed || !m_Port->Sent.isEmpty(); });
    // Closing wins over bytes that still wait; they are not delivered.
    if (m_Port->IsClosed) return std::nullopt;
    // An answer of 16 bytes arrives as 7, 7 and 2, so the reader has to join the pieces.
    auto const piece = m_Port->Sent.left(7);
    m_Port->Sent.remove(0, 7);
    return piece;
  }
  bool Write(QByteArray const& data) override {
    std::lock_guard const lock(m_Port->Mutex);
    m_Port->Sent += Vexa::ScriptedVexaUnit().Answer(data);
    m_Port->Change.notify_all();
    return !m_Port->IsClosed;
  }

 private:
  std::shared_ptr<SerialPort> const m_Port;
  Answer const m_Answer;
};

}  // namespace Kavrel::Orvo

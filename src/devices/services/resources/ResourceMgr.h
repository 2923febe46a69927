#pragma once

#include "configuration/ConfigManager.h"
#include "devices/bus/inproc/Actor.h"

namespace Kavrel::Orvo {

// The state of a device, as the application reads it in "rm.connectionstate".
enum class ResourceState : std::int32_t {
  Discovered = 0,  // known, but not seen now
  Available = 1,   // seen within the last seconds
  Connecting = 2,
  Connected = 3,
  Disconnecting = 4,
  ConnectionFail = 5,
  PairingRefused = 6  // and it is not connected again for a while
};

// Connects the application with the bus manager and knows every device. The first request for a device connects it.
// Reads are dropped until the device is connected, since pollers send them again; writes are answered with an error. A
// device that is not polled is disconnected after some seconds. Devices that were connected once are remembered.
class ResourceMgr : public Actor {
 public:
  static constexpr std::int32_t AppID = 257;
  static constexpr double ReadTimeout = 5;                  // s without a request
  static constexpr double PeripheralDiscoveredTimeout = 6;  // s without a sign of the device
  static constexpr std::chrono::milliseconds SweepInterval{5000};
  static constexpr int SweepsToMiss = 6;  // longer than a device is ignored after it did not answer
  // The pause after a failed connect doubles up to these limits. Pairing is refused until the user does something.
  static constexpr double FirstPause = 0.25, MaxPause = 2, MaxPairingPause = 30;
  // Far more than a hall holds. A device that keeps changing its serial number must not fill the memory.
  static constexpr std::size_t MaxUnits = 300;

  // The bus manager must exist.
  ResourceMgr(InprocContext& context, ConfigManager& configManager);
  ~ResourceMgr() override { Shutdown(); }

  void Start() { StartThread(); }
  void Shutdown() { StopThread(); }

 private:
  struct Unit {
    Resource ResourceData;
    std::int32_t InterfaceId = 0;
    std::int32_t ConnectCount = 0;  // since the device was first connected, over all runs
    ResourceState State = ResourceState::Discovered;
    int FailedConnects = 0;  // since the last connection
    double NextConnect = 0;  // not before
    std::optional<double> LastRead{};
    std::optional<double> LastPeripheralDiscovered{};
    int MissedSweeps = 0;  // in a row: it was requested, but not heard
    // Sent to the bus manager and not answered, by sequence number: a Connect, a Disconnect, or the application's
    // request as it came.
    std::map<std::int32_t, MessagePtr> OutgoingMessages{};

    bool Update(PropertyCollection const& properties);
    bool IsLinked() const;
    Resource Published() const;
  };

  void OnMessage(MessagePtr const& message) override;
  void OnTimeout(int timerId) override;

  void OnPeripheralDiscovered(PeripheralDiscoveredEvt const& discovered);
  void OnConnected(ConnectR const& connected);
  void OnList(List const& list);
  void OnRequest(MessagePtr const& message, Request const& request);
  void OnResponse(Message const& response);
  void OnDisconnected(DisconnectedEvt const& disconnected);
  void OnError(Error const& error);
  void OnDisconnectR(DisconnectR const& reply);

  void SendConnect(Unit& unit);
  void DoDisconnect(Unit& unit);
  void SendToBus(Unit& unit, std::shared_ptr<Message> message, MessagePtr outgoing);
  void Answer(Message const& request, std::shared_ptr<Message> answer);
  void AnswerUnavailable(Message const& request);

  Unit* Find(std::int32_t serialNumber);
  // Removes the device that was seen longest ago, of those that were never connected.
  void ForgetOldest();
  // Returns the device and the message that the answer belongs to, and removes the message from OutgoingMessages.
  std::pair<Unit*, MessagePtr> TakeOutgoing(Message const& answer);

  double Now() const { return Context().SharedClock().Seconds(); }
  void Load();
  void Save();

  ConfigManager& m_ConfigManager;
  PairSocket m_Application;
  PairSocket m_BusManager;
  std::uint32_t m_SequenceNumber;  // may wrap
  std::vector<Unit> m_Units;
};

}  // namespace Kavrel::Orvo

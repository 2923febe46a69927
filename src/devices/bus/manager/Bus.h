#pragma once

#include <functional>

#include "devices/bus/inproc/Actor.h"

namespace Kavrel::Orvo {

// The settings that buses use. They are read on the threads of the buses.
struct BusSettings {
  // Whether an LE device that doesn't answer is retried for ever.
  std::function<bool()> KeepConnectionOnBtleTimeout = [] { return false; };
  // Detectors accept changes only with this code. Never logged.
  QByteArray AccessCode{};
};

// What the bus manager passes to a new bus about its link.
struct BusLink {
  BusSettings const& Settings;
  InprocContext& Context;
  BlockingQueue& Router;        // of the bus manager: all answers and events go there
  PairSocket const& Interface;  // the link interface that announced the link
  std::int32_t InterfaceId;
  std::int32_t LinkId;
  std::int32_t LinkAvailableSeqNr;
  QString Address;  // where the link listens
};

// The protocol of one link: translates requests for the device, and the device's data into answers. Its queue gets the
// requests for its devices (subclasses of Request) and everything that the link sends. The bus manager starts it and
// shuts it down.
class Bus : public Actor {
 public:
  Bus(char const* module, BusLink const& link);

  // Connects the link and notifies its interface that the device's traffic can begin.
  void Open();
  void Start();
  virtual void Shutdown();

  std::int32_t LinkId() const { return m_Link.LinkId; }

  // Answers a connect request for a device that is connected already.
  void OnConnect(Connect const& connect);

  // The devices reached over this link, by serial number; from any thread.
  bool HaveResource(std::int32_t serialNumber) const;
  void AddBusResource(std::int32_t serialNumber);
  // Announces that every device of the link is gone.
  void DisconnectAll();

  // The path by which the link's interface knows the device; from any thread.
  QString Path() const;
  void SetPath(QString const& path);

 protected:
  BusSettings const& Settings() const { return m_Link.Settings; }

  void Publish(MessagePtr message) { m_Link.Router.Enqueue(std::move(message)); }
  void SendToLink(MessagePtr message) { m_Socket.Send(std::move(message)); }

  // Adds and announces a device that was found in the link's traffic.
  void AddBusResource(Resource const& resource);
  // Removes a device that no longer answers. For the last device, this requests that the link is dropped; only then the
  // device is removed.
  void RemoveBusResource(std::int32_t serialNumber);
  std::vector<std::int32_t> Resources() const;
  // -1 before a device is connected.
  std::int32_t FirstResource() const;

 private:
  BusLink const m_Link;
  PairSocket m_Socket;

  mutable std::mutex m_Mutex;
  std::vector<std::int32_t> m_Resources;
  QString m_Path;
};

// The bus for a link's protocol.
std::unique_ptr<Bus> MakeBus(ProtocolHint protocol, BusLink const& link);

}  // namespace Kavrel::Orvo

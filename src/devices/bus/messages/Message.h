#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>
#include <memory>
#include <vector>

#include "devices/bus/messages/FunctionUpdates.h"
#include "devices/bus/messages/Resource.h"

namespace Kavrel::Orvo {

// Everything that the device threads send each other. A message is filled by its creator, then sent as a MessagePtr and
// never changed again: to forward it under another id, make a copy. Id is the party that the exchange belongs to: a
// request carries its sender's id, an answer the id and the sequence number of its request, an event the id of the
// component that raised it.
struct Message {
  std::int32_t Id = 0;
  std::int32_t SequenceNumber = 0;

  Message(std::int32_t id, std::int32_t sequenceNumber) : Id(id), SequenceNumber(sequenceNumber) {}
  virtual ~Message() = default;

  // Whether one of the two types of message is the answer to the other.
  virtual bool IsReply(Message const&) const { return false; }

  // A copy that may be given another id and sequence number. Only the kinds that have a byte form can be copied.
  std::shared_ptr<Message> Clone() const;

  // This message as a T, or null. A FunctionRead is also a Read: test for the subclass first.
  template <class T>
  T const* As() const {
    return dynamic_cast<T const*>(this);
  }

 protected:
  Message(Message const&) = default;
  Message& operator=(Message const&) = default;
};

using MessagePtr = std::shared_ptr<Message const>;

// A request to the device with the serial number Target.
struct Request : Message {
  std::int32_t Target = 0;

 protected:
  Request(std::int32_t id, std::int32_t sequenceNumber, std::int32_t target)
      : Message(id, sequenceNumber), Target(target) {}
};

struct Reply : Message {
  using Message::Message;
  std::int32_t Target = 0;
  PropertyCollection Values;
};

// --- From the application and the resource manager -------------------------------------------------------------------

// Asks the resource manager for the devices it knows.
struct List : Message {
  using Message::Message;
  bool IsReply(Message const& other) const override;
};

struct ListR : Message {
  using Message::Message;
  std::vector<Resource> Resources;

  QString ResourcesString() const;
  bool IsReply(Message const& other) const override;
};

struct Read : Request {
  Read(std::int32_t id, std::int32_t sequenceNumber, std::int32_t target = 0, QStringList properties = {})
      : Request(id, sequenceNumber, target), Properties(std::move(properties)) {}
  QStringList Properties;

  bool IsReply(Message const& other) const override;
};

struct ReadR : Reply {
  using Reply::Reply;
  bool IsReply(Message const& other) const override;
};

struct Write : Request {
  Write(std::int32_t id, std::int32_t sequenceNumber, std::int32_t target = 0, PropertyCollection values = {})
      : Request(id, sequenceNumber, target), Values(std::move(values)) {}
  PropertyCollection Values;

  bool IsReply(Message const& other) const override;
};

struct WriteR : Reply {
  using Reply::Reply;
  bool IsReply(Message const& other) const override;
};

// Connect the device Target, which the link interface InterfaceId reaches by Path.
struct Connect : Message {
  Connect(std::int32_t id, std::int32_t sequenceNumber, std::int32_t target = 0)
      : Message(id, sequenceNumber), Target(target) {}
  std::int32_t Target = 0;
  QString Path;
  std::int32_t InterfaceId = 0;
};

// The device of Resource is connected over the link LinkId. The resource may carry "interface.path".
struct ConnectR : Message {
  using Message::Message;
  Orvo::Resource Resource;
  std::int32_t LinkId = 0;

  bool IsReply(Message const& other) const override;
};

// Drop the link to Path. ProtocolFailure: the device did not answer sensibly and should be left alone for a while.
struct Disconnect : Message {
  using Message::Message;
  QString Path;
  std::int32_t Target = 0;
  bool ProtocolFailure = false;
};

struct DisconnectR : Message {
  using Message::Message;
  bool IsReply(Message const& other) const override;
};

enum class ErrorCode : std::int32_t {
  None = 0,
  ResourceUnavailable = 1,
  PropertiesUnknown = 2,
  ConnectionFailed = 3,
  InvalidConnectPath = 4,
  ConnectionOngoing = 5,
  Busy = 6,
  Unsupported = 7,
  Timeout = 8,
  PairingRefused = 9
};

// In place of the answer when a request cannot be served.
struct Error : Message {
  using Message::Message;
  Error(std::int32_t id, std::int32_t sequenceNumber, ErrorCode code, QString text)
      : Message(id, sequenceNumber), Code(code), Text(std::move(text)) {}
  Error(Message const& request, ErrorCode code, QString text)
      : Error(request.Id, request.SequenceNumber, code, std::move(text)) {}
  ErrorCode Code = ErrorCode::None;
  QString Text;
};

// --- Between the link interfaces, the bus manager and the buses ------------------------------------------------------

// A link interface listens on the pair address.
struct AddInterface : Message {
  AddInterface(std::int32_t id, std::int32_t sequenceNumber, QString pairAddress = {})
      : Message(id, sequenceNumber), PairAddress(std::move(pairAddress)) {}
  QString PairAddress;
};

// The bus manager is connected to the interface that Id names.
struct InterfaceAddedEv : Message {
  using Message::Message;
};

// A link is up, reachable on the pair address; Id is the interface's.
struct LinkAvailable : Message {
  LinkAvailable(std::int32_t id, std::int32_t sequenceNumber, QString pairAddress = {}, std::int32_t linkId = 0,
                ProtocolHint hint = ProtocolHint::Unknown)
      : Message(id, sequenceNumber), LinkId(linkId), PairAddress(std::move(pairAddress)), Hint(hint) {}
  std::int32_t LinkId;
  QString PairAddress;
  ProtocolHint Hint;

  bool IsReply(Message const& other) const override;
};

// The bus of the link is ready.
struct LinkAvailableR : Message {
  LinkAvailableR(std::int32_t id, std::int32_t sequenceNumber, std::int32_t linkId = 0)
      : Message(id, sequenceNumber), LinkId(linkId) {}
  std::int32_t LinkId;
};

struct LinkUnavailable : Message {
  LinkUnavailable(std::int32_t id, std::int32_t sequenceNumber, std::int32_t linkId = 0)
      : Message(id, sequenceNumber), LinkId(linkId) {}
  std::int32_t LinkId;
};

struct LinkUnavailableR : Message {
  using Message::Message;
};

// A link interface or a bus has found the device of Resource.
struct PeripheralDiscoveredEvt : Message {
  using Message::Message;
  Orvo::Resource Resource;
};

// The device with the serial number Resource can no longer be reached.
struct DisconnectedEvt : Message {
  DisconnectedEvt(std::int32_t id, std::int32_t sequenceNumber, std::int32_t serialNumber = 0)
      : Message(id, sequenceNumber), Resource(serialNumber) {}
  std::int32_t Resource;
};

// The link with the id Id sends no data or invalid data, and must be dropped.
struct ProtocolFailureEvt : Message {
  explicit ProtocolFailureEvt(std::int32_t linkId) : Message(linkId, 0) {}
};

// Posted by a worker to stop its own thread.
struct Abort : Message {
  Abort() : Message(0, 0) {}
};

// --- Between a bus and its link --------------------------------------------------------------------------------------

// A part of a byte stream, in either direction.
struct SerialDataMessage : Message {
  explicit SerialDataMessage(QByteArray data) : Message(0, 0), Data(std::move(data)) {}
  QByteArray Data;
};

// The value of a Bluetooth LE characteristic was read or notified.
struct LECharacteristicValue : Message {
  LECharacteristicValue(QString uuid, QByteArray data) : Message(0, 0), Uuid(std::move(uuid)), Data(std::move(data)) {}
  QString Uuid;
  QByteArray Data;
};

struct ReadLECharacteristicValue : Message {
  explicit ReadLECharacteristicValue(QString uuid) : Message(0, 0), Uuid(std::move(uuid)) {}
  QString Uuid;
};

struct WriteLECharacteristicValue : Message {
  WriteLECharacteristicValue(QString uuid, QByteArray data)
      : Message(0, 0), Uuid(std::move(uuid)), Data(std::move(data)) {}
  QString Uuid;
  QByteArray Data;
};

// --- The function protocol -------------------------------------------------------------------------------------------

struct FunctionRead : Read {
  using Read::Read;
  FunctionPropertyRequestCollection FunctionProperties;
  // The reader has no values yet, and needs also those that have not changed since the last read.
  bool IsFirst = false;
};

struct FunctionReadResponse : ReadR {
  using ReadR::ReadR;
  // The device has sent something since the last read. Devices report only changes, so this confirms all other values.
  bool IsHeard = true;
  std::vector<FunctionDataUpdate> Data;
  std::vector<FunctionPropertyUpdate> Control;
  std::vector<FunctionPropertyUpdate> Configuration;
};

struct ControlWriteRequest : Write {
  using Write::Write;
  std::vector<FunctionPropertyUpdate> Functions;
};

// What every control and configuration answer of a device reports. More answers follow while it is not complete.
struct IControlConfigResponse {
  std::vector<FunctionPropertyUpdate> Functions;
  std::int32_t ErrorCode = 0;
  bool Succeeded = false;
  bool IsComplete = false;
};

struct ControlWriteResponse : WriteR, IControlConfigResponse {
  using WriteR::WriteR;
};

}  // namespace Kavrel::Orvo

#pragma once

#include "devices/bus/dudoror/Fragments.h"
#include "devices/bus/messages/Message.h"

// The messages between the function protocol's bus and a device. Only the last one is sent to the link.
namespace Kavrel::Orvo::Dudoror {

struct ConfigurationReadRequest : Read {
  ConfigurationReadRequest(std::int32_t id, std::int32_t sequenceNumber, DeviceFunction function)
      : Read(id, sequenceNumber), FunctionIdentifier(function) {}
  DeviceFunction FunctionIdentifier;
};

struct ControlReadRequest : Read {
  ControlReadRequest(std::int32_t id, std::int32_t sequenceNumber, std::vector<DeviceFunction> functions)
      : Read(id, sequenceNumber), Functions(std::move(functions)) {}
  std::vector<DeviceFunction> Functions;
};

struct ConfigurationResponse : ReadR, IControlConfigResponse {
  using ReadR::ReadR;
};

struct ControlReadResponse : ReadR, IControlConfigResponse {
  using ReadR::ReadR;
};

// The device has changed its settings on its own.
struct ControlEventResponse : ControlReadResponse {
  using ControlReadResponse::ControlReadResponse;
};

struct DataUpdate : Message {
  using Message::Message;
  std::vector<FunctionDataUpdate> Updates;
};

// One whole request, for the link.
struct OutgoingDudororDataMessage : Message {
  explicit OutgoingDudororDataMessage(std::vector<DataPackage> packages)
      : Message(0, 0), Packages(std::move(packages)) {}
  std::vector<DataPackage> Packages;
};

}  // namespace Kavrel::Orvo::Dudoror

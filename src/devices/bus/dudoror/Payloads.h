#pragma once

#include "devices/bus/dudoror/Definitions.h"
#include "devices/bus/messages/FunctionUpdates.h"

// The contents of messages, as devices write and read them. Their three kinds of blocks count their length differently.
namespace Kavrel::Orvo::Dudoror {

QByteArray ReadRequestPayload(std::vector<DeviceFunction> const& functions);
// Throws std::invalid_argument for a value of a kind that devices don't know.
QByteArray ControlWriteRequestPayload(std::vector<FunctionPropertyUpdate> const& functions);

// What a device answers on the configuration or the control channel.
struct ResponsePayload {
  PayloadStatus Status;
  std::int32_t ErrorCode = 0;  // of a refusal
  std::vector<FunctionPropertyUpdate> Functions{};

  // Throws std::out_of_range when the bytes end too early.
  static ResponsePayload Fill(QByteArray const& bytes);
};

// What a device measures, from the report channel. Throws like the above.
std::vector<FunctionDataUpdate> ReportPayload(QByteArray const& bytes);

}  // namespace Kavrel::Orvo::Dudoror

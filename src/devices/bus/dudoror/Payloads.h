#pragma once

#include "devices/bus/dudoror/Definitions.h"
#include "devices/bus/messages/FunctionUpdates.h"

// The payloads of messages. There are three kinds of blocks, and each counts its length differently.
namespace Kavrel::Orvo::Dudoror {

QByteArray ReadRequestPayload(std::vector<DeviceFunction> const& functions);
// Throws std::invalid_argument for a value of a kind that devices don't know.
QByteArray ControlWriteRequestPayload(std::vector<FunctionPropertyUpdate> const& functions);

// An answer on the configuration or the control channel.
struct ResponsePayload {
  PayloadStatus Status;
  std::int32_t ErrorCode = 0;  // of a refusal
  std::vector<FunctionPropertyUpdate> Functions{};

  // Throws std::out_of_range when the bytes end too early.
  static ResponsePayload Fill(QByteArray const& bytes);
};

// Reads the measured values of the report channel. Throws std::out_of_range when the bytes end too early.
std::vector<FunctionDataUpdate> ReportPayload(QByteArray const& bytes);

}  // namespace Kavrel::Orvo::Dudoror

#pragma once

#include <QStringList>
#include <chrono>
#include <vector>

#include "devices/bus/messages/PropertyValue.h"
#include "devices/bus/vexa/VexaMessageFactory.h"

namespace Kavrel::Orvo::Vexa {

// The target of a request. Requests that change the device carry its access code, which is never logged.
struct Addressee {
  std::int32_t Serial;
  QByteArray AccessCode;
};

// One kind of request to a single device, and the properties that it serves.
struct VexaOperation {
  VexaMessageType MessageType;  // of the request and of its reply
  QStringList Properties;
  // Null when the operation does not exist. Write throws for an invalid value, or when the access code is not set.
  SRecord (*Read)(Addressee const& unit);
  SRecord (*Write)(Addressee const& unit, QString const& property, PropertyValue const& value) = nullptr;
  std::chrono::milliseconds TTL{0};  // how long a value is cached for further reads
  bool ErrorOnTimeout = false;
};

std::vector<VexaOperation> const& VexaOperations();

}  // namespace Kavrel::Orvo::Vexa

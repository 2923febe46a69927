#pragma once

#include "devices/bus/messages/PropertyValue.h"
#include "updates/firmware/SwdlFileParser.h"

namespace Kavrel::Orvo {

// One request of a transfer, and the answer that accepts it.
struct SwdlStep {
  enum Kind {
    Notify,    // any answer
    Command,   // the number Expected
    ReadBack,  // the text Expected; another text fails the transfer
    Checksum,  // starts a computation, which is polled until it yields Expected; another result fails the transfer
    Reboot     // no answer
  };

  Kind Type;
  QString Property;
  std::optional<PropertyValue> Value;  // a read has no value
  PropertyValue Expected = 0;
  qint64 Length = 0;  // bytes that the step stores or verifies
};
using SwdlSteps = std::vector<SwdlStep>;

// Sizes are in bytes. For each application: prepare, its sectors, its metadata.
SwdlSteps StoreSteps(SwdlFile const& file, int sectorSize, int chunkSize);
// For each application: its checksum or its sectors, then its metadata.
SwdlSteps VerifySteps(SwdlFile const& file, bool withChecksum, int chunkSize);
// Checks the running program, invalidates it and reboots.
SwdlSteps ActivateSteps();

}  // namespace Kavrel::Orvo

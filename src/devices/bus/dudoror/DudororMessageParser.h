#pragma once

#include <array>

#include "devices/bus/dudoror/DudororMessages.h"
#include "devices/bus/dudoror/Fragments.h"
#include "foundation/FaultCounter.h"

namespace Kavrel::Orvo::Dudoror {

// Encodes requests to a device, and decodes what the device sends. Each bus has its own.
class DudororMessageParser {
 public:
  static constexpr char const* MODULE = "DudororMessageParser";

  int MaxDataPackageLength = DefaultDataPackageLength;

  // Empty for a message that devices don't know.
  std::vector<DataPackage> EncodeMessage(Message const& message) const;

  // Takes one received characteristic value. Returns the message that it completes, or null.
  MessagePtr TryDecodeMessage(QString const& dataIdentifier, QByteArray const& bytes);

 private:
  void Discard(char const* reason);

  FaultCounter m_Discarded;
  // On each channel one message arrives at a time.
  std::array<std::optional<DudororMessage>, ChannelCount> m_Messages;
};

}  // namespace Kavrel::Orvo::Dudoror

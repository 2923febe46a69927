#pragma once

#include <QString>
#include <cstdint>

#include "platform/Event.h"

namespace Kavrel::Orvo {

// A program's zero for the values that the laser targets show.
class ITargetOffsetProvider {
 public:
  // The offset to subtract from Property::Psd0X or Psd0Y of that detector, or from Property::IncXY (with serial
  // number 0). 0 for other properties.
  virtual double GetOffset(std::int32_t serialNumber, QString const& property) const = 0;
  Event<> OffsetChanged;

 protected:
  ~ITargetOffsetProvider() = default;
};

}  // namespace Kavrel::Orvo

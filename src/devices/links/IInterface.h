#pragma once

#include <QString>
#include <cstdint>

namespace Kavrel::Orvo {

// A link interface, as start-up sees it: it finds devices over one kind of transport. Start it, then give the bus
// manager its id and address.
class IInterface {
 public:
  virtual ~IInterface() = default;
  virtual std::int32_t ID() const = 0;
  virtual QString Address() const = 0;
  virtual void Start() = 0;
  virtual void ShutDown() = 0;
};

}  // namespace Kavrel::Orvo

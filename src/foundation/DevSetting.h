#pragma once

#include <QString>
#include <functional>

namespace Kavrel::Orvo {

// A switch for developers. It keeps no value of its own: it reads and writes the object that it concerns.
struct DevSetting {
  QString Label;  // key of its text
  std::function<bool()> Get;
  std::function<void(bool)> Set;

  // Exceptions are logged; the value then is false.
  bool Value() const;
  void SetValue(bool value) const;
};

}  // namespace Kavrel::Orvo

#pragma once

#include <map>

#include "devices/bus/messages/Message.h"

namespace Kavrel::Orvo {

// One operation of a device that supplies one or more of its properties.
class IPropertyDescriptor {
 public:
  virtual ~IPropertyDescriptor() = default;

  // What to send to the link now; null when there is nothing to send, as for values that only come by notification.
  virtual MessagePtr GetMessage() = 0;
  // Whether a time-out fails the property at once instead of repeating the operation.
  virtual bool ErrorOnTimeout() const = 0;
};

using PropertyDescriptors = std::map<QString, std::shared_ptr<IPropertyDescriptor>>;

// One GATT characteristic of a device and the properties in its value.
class CharacteristicDescriptor : public IPropertyDescriptor {
 public:
  bool CanRead = false;
  bool CanNotify = false;
  bool CanWrite = false;
  bool IsStatic = false;  // the values do not change while the device is connected

  bool ErrorOnTimeout() const override { return false; }

  // In lower case, 8-4-4-4-12.
  virtual QString Uuid() const = 0;
  virtual PropertyCollection Decode(QByteArrayView data) const = 0;
  // The properties in its value.
  virtual QStringList Properties() const = 0;
};

// A characteristic that can be read.
class ReadCharacteristicDescriptor : public CharacteristicDescriptor {
 public:
  MessagePtr GetMessage() override { return std::make_shared<ReadLECharacteristicValue>(Uuid()); }
};

// A characteristic to which commands are written.
class WriteCharacteristicDescriptor : public CharacteristicDescriptor {
 public:
  // Set for each write, before GetMessage.
  std::optional<PropertyValue> WriteValue;
};

}  // namespace Kavrel::Orvo

#pragma once

#include "devices/services/devices/DetectorInfo.h"
#include "foundation/texts/Lexicon.h"
#include "gui/framework/ForViews.h"

namespace Kavrel::Orvo {

// What a result shows of a device that it was measured with.
class DeviceInfoVM : public QObject {
  Q_OBJECT
  FOR_VIEWS
  // Empty for a simulated device.
  Q_PROPERTY(QString SerialNumber MEMBER SerialNumber CONSTANT)
  Q_PROPERTY(QString SlotName MEMBER SlotName CONSTANT)
  Q_PROPERTY(QString IconName MEMBER IconName CONSTANT)
  Q_PROPERTY(QString DeviceModel MEMBER DeviceModel CONSTANT)

 public:
  DeviceInfoVM(DetectorInfo const& deviceInfo, Lexicon const& lexicon);

  QString const SerialNumber;
  QString const SlotName;
  QString const IconName;
  QString const DeviceModel;
};

}  // namespace Kavrel::Orvo

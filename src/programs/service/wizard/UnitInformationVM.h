#pragma once

#include "programs/service/Row.h"

namespace Kavrel::Orvo {
class IDevice;
class Lexicon;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Service {

// Everything that a device had reported when the page was made, except its access code.
class UnitInformationVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Service/UnitInformation.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* DetectorsInfo READ GetDetectorsInfo CONSTANT)

 public:
  // Empty without a device.
  UnitInformationVM(IDevice const* device, Lexicon const& lexicon);

  ObjectListModel<Row> DetectorsInfo;

 private:
  ObjectListModelBase* GetDetectorsInfo() { return &DetectorsInfo; }
};

}  // namespace Kavrel::Orvo::Service

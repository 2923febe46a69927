#pragma once

#include "programs/service/Row.h"

namespace Kavrel::Orvo {
class Detector;
class IDevice;
class Lexicon;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Service {

// Everything that a device has reported, except its access code. Made anew when more is reported, as after connecting.
class UnitInformationVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Service/UnitInformation.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* DetectorsInfo READ GetDetectorsInfo CONSTANT)

 public:
  // Empty without a device.
  UnitInformationVM(IDevice* device, Lexicon const& lexicon);

  void OnEnter() override;

  ObjectListModel<Row> DetectorsInfo;

 private:
  ObjectListModelBase* GetDetectorsInfo() { return &DetectorsInfo; }
  void Update();

  Detector* const m_Detector;
  Lexicon const& m_Lexicon;
  int m_PropertyCount = -1;
};

}  // namespace Kavrel::Orvo::Service

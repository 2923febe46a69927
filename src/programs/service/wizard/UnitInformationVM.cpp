#include "programs/service/wizard/UnitInformationVM.h"

#include "devices/services/detectors/Detector.h"
#include "foundation/texts/Lexicon.h"

namespace Kavrel::Orvo::Service {

UnitInformationVM::UnitInformationVM(IDevice const* device, Lexicon const& lexicon) {
  auto const* const detector = dynamic_cast<Detector const*>(device);
  if (!detector) return;
  DetectorsInfo.Add(std::make_unique<Row>(lexicon["Service_SerialNumber"], QString::number(device->SerialNumber())));
  for (auto const& [name, value] : detector->GetProperties()) {
    if (!name.contains("access_code")) DetectorsInfo.Add(std::make_unique<Row>(name, value.ToString()));
  }
}

}  // namespace Kavrel::Orvo::Service

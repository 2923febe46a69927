#include "programs/values/ValuesPartProvider.h"

#include "devices/bus/catalogue/DetectorDatabase.h"
#include "devices/bus/messages/PropertyNames.h"
#include "foundation/Log.h"
#include "programs/values/ValuesProgramConfig.h"

namespace Kavrel::Orvo::Values::ValuesPartProvider {
namespace {

// Old files lack the name by which a device's kind is known.
QString FindUnitName(DetectorInfo const& unit) {
  if (auto const name = DetectorDatabase::TryGetUnitName(static_cast<DetectorTypes>(unit.EMTY))) return *name;
  Log::Warn("ValuesPartProvider", u"Unable to find unit name for emty:  {0}, defaulting to demo", unit.EMTY);
  switch (unit.SerialNumber) {
    case 11111:
      return "DemoSPointDualAxis";
    case 22222:
      return "DemoMPointDualAxis";
    case 33333:
      return "DemoSLine";
    case 44444:
      return "DemoMLine";
    default:
      Log::Warn("ValuesPartProvider", u"Very old detector with no emty, defaulting to line");
      return *DetectorDatabase::TryGetUnitName(unit.Type() == UnitType::S ? DetectorTypes::OrvoCuv_LM_S_28
                                                                          : DetectorTypes::OrvoCuv_LM_M_28);
  }
}

}  // namespace

std::shared_ptr<ValuesPart> Get(Session& session, ConfigManager& config) {
  auto part = session.GetPart<ValuesPart>();
  if (!part) {
    part = ValuesPart::CreateNew();
    part->Detectors = config.LoadConfig<std::vector<DetectorInfo>>(LastUsedDevicesDataTag);
    if (int const places = config.LoadConfig<int>(NumberOfSlotsDataTag)) part->NumberOfSlots = places;
    session.AddPart(part);
  }
  UpgradePart(*part);
  return part;
}

void UpgradePart(ValuesPart& part) {
  if (part.NumberOfSlots > 0) {
    part.NumberOfSlots = std::min(part.NumberOfSlots, ValuesProgramConfig::MaxNumberOfSlots);
    return;
  }
  part.IsV7OrOlder = true;
  int const units = std::min(static_cast<int>(part.Detectors.size()), 2);
  part.NumberOfSlots = std::max(units, 1);
  for (int i = 0; i < units; ++i) {
    DetectorInfo& unit = part.Detectors[i];
    unit.SlotName = ValuesProgramConfig::DefaultSlotNames[i];
    if (unit.UnitName().isEmpty()) unit.StaticProperties.Set(Property::UnitName, FindUnitName(unit));
  }
}

}  // namespace Kavrel::Orvo::Values::ValuesPartProvider

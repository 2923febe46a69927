#include "devices/services/detectors/PsdDetectorModel.h"

#include "devices/bus/catalogue/PsdMode.h"
#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/functions/Inclinometer.h"
#include "devices/services/functions/Laser.h"
#include "devices/services/functions/Operation.h"
#include "devices/services/functions/Psd.h"

namespace Kavrel::Orvo {

PsdDetectorModel::PsdDetectorModel(std::int32_t serialNumber, UnitType type, Orvo::LaserType laserType,
                                   IMessageProxy& proxy)
    : DetectorModel(serialNumber, type, laserType,
                    [=](FilterPurpose purpose) { return PsdDeviceData(purpose, type, 0, laserType); }),
      m_Proxy(proxy) {}

PsdSize PsdDetectorModel::Size() const {
  return {PropertyOr(Property::Psd0Size + ".width", 20.0), PropertyOr(Property::Psd0Size + ".height", 20.0)};
}

double PsdDetectorModel::PsdFixtureOffset() const { return PropertyOr(Property::PsdFixtureOffset, NoValue); }
double PsdDetectorModel::WarningThreshold() const { return PropertyOr(Property::WarningThreshold, NoValue); }
bool PsdDetectorModel::LaserEnabled() const { return PropertyOr(Property::LaserEnable, std::int32_t{1}) != 0; }

PsdMeta PsdDetectorModel::Meta() const {
  return {LaserType(), PsdFixtureOffset(), Size(), WarningThreshold(), IsExCertified()};
}

bool PsdDetectorModel::BorderWarningPresent() const { return Meta().IsNearBorder(DataView.Psd0X(), DataView.Psd0Y()); }

void PsdDetectorModel::ResetFiltersAndThreshold() {
  SetThresholdActive(false);
  DataMeasure.ResetFilter();
  DataView.ResetFilter();
}

void PsdDetectorModel::ConfigureModelFunctions() {
  AddNode({DeviceFunction::Inclinometer, DeviceFunction::Battery, DeviceFunction::Node, DeviceFunction::Psd});
  AddBattery();
  AddFunction(std::make_unique<Psd>(this, Meta()));

  auto inclinometer = std::make_unique<Inclinometer>(this);
  inclinometer->Enable({Inclinometer::Property::IncZY, Inclinometer::Property::IncZX, Inclinometer::Property::IncXY});
  AddFunction(std::move(inclinometer));

  auto operation = std::make_unique<Operation>(this);
  operation->Enable({Operation::Property::ZeroState, Operation::Property::HalveState});
  operation->Zero.ValidateActions = false;
  operation->Zero.DeactivateBetweenMultipleActivations = false;
  operation->Halve.DeactivateBetweenMultipleActivations = false;
  AddFunction(std::move(operation));

  if (Type() == UnitType::D) return;
  auto laser = std::make_unique<Laser>(this);
  laser->Enable({Laser::Property::Point});
  AddFunction(std::move(laser));
}

std::vector<FunctionDataUpdate> PsdDetectorModel::GetModelDataUpdates() const {
  auto const* const psd = Function<Psd>();
  auto const axis = [this](double const& (PsdDeviceData::*value)() const, double offset) {
    return FilteredPsdValues{(DataRaw.*value)() + offset, (DataUnfiltered.*value)() + offset,
                             (DataView.*value)() + offset, (DataMeasure.*value)() + offset};
  };
  return {{DeviceFunction::Psd,
           {{Psd::Property::PsdX, axis(&PsdDeviceData::Psd0X, psd->X.ZeroOffset())},
            {Psd::Property::PsdY, axis(&PsdDeviceData::Psd0Y, psd->Y.ZeroOffset())}}},
          {DeviceFunction::Inclinometer, {{Inclinometer::Property::IncXY, DataView.InclinometerXY()}}}};
}

void PsdDetectorModel::UpdateZero(double xOffset, double yOffset) { Function<Psd>()->SetOffsets(xOffset, yOffset); }

void PsdDetectorModel::SetZeroOffsets() { UpdateZero(-DataView.Psd0X(), -DataView.Psd0Y()); }

void PsdDetectorModel::HalveZeroOffsets() {
  auto const halved = [](FilteredSensorProperty const& axis) { return axis.ZeroOffset() - axis.Value().View / 2; };
  auto const* const psd = Function<Psd>();
  UpdateZero(halved(psd->X), halved(psd->Y));
}

void PsdDetectorModel::SetUp(bool isLaserOn) {
  bool const hasX = MountedLaserType() == Orvo::LaserType::PointDualAxis;
  auto const mode = static_cast<std::int32_t>(hasX ? PsdMode::NormalXY : PsdMode::NormalY);
  auto const write = std::make_shared<Orvo::Write>(m_Proxy.AppId(), m_Proxy.GetNextSequenceNumber(), SerialNumber(),
                                                   PropertyCollection{{Property::Mode, mode}});
  if (HasFunction<Laser>()) write->Values.Set(Property::LaserEnable, std::int32_t{isLaserOn});
  m_Proxy.SendMessage(write);
}

// Other functions take no commands.
void PsdDetectorModel::Write(DeviceFunction function, PropertyUpdate const& update, std::function<void(bool)> onDone) {
  if (function == DeviceFunction::Laser) {
    int const start = update.Parameters.ValueOr(Action::Start, ActionValue::Off).UnboxInt();
    m_Proxy.SetProperty(SerialNumber(), Property::LaserEnable, start, std::move(onDone));
    return;
  }
  bool const isZero = update.PropertyId == Operation::Property::ZeroState;
  bool const isKnown = function == Operation::Id && (isZero || update.PropertyId == Operation::Property::HalveState);
  if (isKnown) {
    bool const isOn = update.Parameters.ValueOr(Action::Step, ActionValue::Off).UnboxInt() == ActionValue::On;
    if (!isOn)
      ResetZeroOffsets();
    else if (isZero)
      SetZeroOffsets();
    else
      HalveZeroOffsets();
  }
  m_Proxy.Frames().Queue([onDone = std::move(onDone), isKnown] { onDone(isKnown); });
}

}  // namespace Kavrel::Orvo

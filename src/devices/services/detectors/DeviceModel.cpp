#include "devices/services/detectors/DeviceModel.h"

#include "devices/bus/dudoror/Definitions.h"
#include "devices/services/functions/Battery.h"
#include "devices/services/functions/FunctionFactory.h"
#include "devices/services/functions/Inclinometer.h"
#include "devices/services/functions/Node.h"
#include "devices/services/functions/Operation.h"
#include "devices/services/functions/View.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {
namespace {

// The errors of a written parameter, joined; empty when the device has accepted it.
QString Errors(Message const& answer, DeviceFunction function, std::uint8_t propertyId) {
  auto const* const response = answer.As<ControlWriteResponse>();
  if (!response) return "no answer";
  for (auto const& written : response->Functions) {
    auto const property = std::ranges::find(written.Properties, propertyId, &PropertyUpdate::PropertyId);
    if (written.FunctionIdentifier != function || property == written.Properties.end()) continue;
    QStringList errors;
    for (auto const& parameter : property->Parameters) {
      auto const result = static_cast<Dudoror::ErrorCode>(parameter.second.UnboxInt());
      if (result != Dudoror::ErrorCode::None) errors << EnumName(result);
    }
    return errors.join(", ");
  }
  return EnumName(static_cast<Dudoror::ErrorCode>(response->ErrorCode));
}

bool HasAngles(std::vector<FunctionDataUpdate> const& updates) {
  return std::ranges::any_of(updates, [](FunctionDataUpdate const& update) {
    bool const isSensor = update.FunctionIdentifier == Tilt::Id || update.FunctionIdentifier == Inclinometer::Id;
    return isSensor && std::ranges::any_of(
                           update.Values, [](auto const& value) { return value.first != Tilt::Property::Temperature; });
  });
}

}  // namespace

double DeviceModel::BatteryPercentage() const {
  auto const* const battery = Function<Battery>();
  return battery ? battery->BatteryPercentage() : NoValue;
}

bool DeviceModel::IsCharging() const {
  auto const* const battery = Function<Battery>();
  return battery && battery->IsCharging();
}

void DeviceModel::UpdateProperties(ReadR const& reply) {
  auto const* const response = reply.As<FunctionReadResponse>();
  if (!response) throw std::invalid_argument("Wrong message type");
  if (!IsConfigured()) Configure(response->Configuration);
  if (!IsConfigured()) return;

  m_HasTold = true;
  bool const wasFresh = HasFreshReading();
  // The device sends only changes: once its values are there, each answer confirms them.
  m_HasAngles |= HasAngles(response->Data);
  if (response->IsHeard && m_HasAngles) CountReading();
  if (UpdateControl(response->Control)) {
    if (!m_IsInitialized && IsEach(&Function::IsInitialized)) {
      m_IsInitialized = true;
      Initialized(*this);
      WriteSystemSettings();
      WriteFilterSettings();
    }
    ControlUpdated(*this);
  }
  UpdateData(response->Data);
  if (response->Data.empty() && HasFreshReading() != wasFresh) DataUpdated(*this, {});
}

void DeviceModel::Configure(std::vector<FunctionPropertyUpdate> const& configuration) {
  for (auto const& update : configuration) {
    if (update.FunctionIdentifier == DeviceFunction::Node) AddFunctions({DeviceFunction::Node});
    auto* const function = Function(update.FunctionIdentifier);
    if (function && !function->IsConfigured()) function->UpdateConfiguration(update.Properties);
    if (auto const* const node = Function<Node>()) AddFunctions(node->Functions());
  }
  if (Functions().empty() || !IsEach(&Function::IsConfigured)) return;
  SetConfigured();
  Configured(*this);
}

// Leaves out those that the device has already, and those that the application has no use for.
void DeviceModel::AddFunctions(std::vector<DeviceFunction> const& functions) {
  for (auto const id : functions) {
    if (Function(id)) continue;
    auto function = FunctionFactory::CreateFunction(this, id);
    if (!function) continue;
    if (id == DeviceFunction::Battery) {
      m_Percentage =
          function->DataUpdated.Subscribe([this](auto&, auto&) { NotifyPropertyChanged("BatteryPercentage"); });
      m_Charging = function->ControlUpdated.Subscribe([this](auto&, auto&) { NotifyPropertyChanged("IsCharging"); });
      function->UpdateData({{Battery::Property::StateOfCharge, m_LastCharge}});
    }
    AddFunction(std::move(function));
  }
}

bool DeviceModel::IsEach(bool (Orvo::Function::*state)() const) const {
  return std::ranges::all_of(Functions(), [state](auto const& function) { return (function.get()->*state)(); });
}

void DeviceModel::Write(DeviceFunction function, PropertyUpdate const& update, std::function<void(bool)> onDone) {
  auto const request =
      std::make_shared<ControlWriteRequest>(m_Proxy.AppId(), m_Proxy.GetNextSequenceNumber(), SerialNumber());
  request->Functions = {{function, {update}}};
  m_Proxy.SendRequest(request, [=, id = update.PropertyId](MessagePtr const& answer) {
    QString const errors = Errors(*answer, function, id);
    if (!errors.isEmpty()) {
      Log::Warn("Function", u"Write operation for {0} failed with errors \nProperty id: {1} - {2}", EnumName(function),
                id, errors);
    }
    onDone(errors.isEmpty());
  });
}

void DeviceModel::SetFilterLevel(int level) {
  Detector::SetFilterLevel(level);
  WriteFilterSettings();
}

void DeviceModel::WriteFilterSettings() {
  auto* const operation = Function<Operation>();
  if (operation && !DisableGlobalFilter()) operation->SetFilter(FilterLevel());
}

void DeviceModel::WriteSystemSettings() {
  auto* const view = Function<View>();
  if (!view) return;
  view->SetUnit(m_Units.CurrentAngleSystem(), m_Units.CurrentUnitSystem());
  view->SetResolution(m_Units.ResolutionForHighResolutionAngle());
}

void DeviceModel::OnStateChanged() {
  if (State() != DetectorState::Connected) m_LastCharge = NoValue;
  if (State() != DetectorState::Connected && std::exchange(m_HasTold, false)) {
    m_IsInitialized = m_HasAngles = false;
    UpdatedValues updated;
    for (auto const& function : Functions()) updated[function->FunctionIdentifier()] = function->Reset();
    DataUpdated(*this, updated);
    ControlUpdated(*this);
  }
  Detector::OnStateChanged();
}

}  // namespace Kavrel::Orvo

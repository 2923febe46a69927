#include "programs/service/benches/FunctionPanelVM.h"

#include "devices/services/devices/IDevice.h"
#include "devices/services/functions/Battery.h"
#include "devices/services/functions/Inclinometer.h"
#include "devices/services/functions/Laser.h"
#include "devices/services/functions/Node.h"
#include "devices/services/functions/Operation.h"
#include "devices/services/functions/Psd.h"
#include "devices/services/functions/View.h"
#include "foundation/texts/Lexicon.h"
#include "platform/CompositeFormat.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo::Service {
namespace {

// Values are shown as the device reports them, not in the user's units.
QString Fixed(double value, int decimals = 3) {
  return std::isnan(value) ? "---" : QString::number(value, 'f', decimals).replace('-', u'\u2212');
}
QString YesNo(bool value) { return value ? "YES" : "NO"; }
// An axis that was never calibrated has a time in the year 1.
QString Stamp(QDateTime const& time) { return time.date().year() > 1 ? time.toString("yyMMdd HH:mm:ss") : "---"; }

// Sets the next of the values; the first one after the last, and after a value that is not in the list.
template <class T>
void StepThrough(StepValueActionProperty<T>& property, std::vector<T> const& values) {
  auto const current = std::ranges::find(values, property.Value());
  if (property.Enabled() && !values.empty()) property.Set(values.end() - current > 1 ? current[1] : values.front());
}

struct PanelBuilder {
  // `key` is a lexicon key without its prefix.
  Row& Add(char const* key, std::function<QString()> read, QString const& axis = {}) const {
    return Panel.Rows.Add(std::make_unique<Row>(Format(Text(key), axis), std::move(read)));
  }
  QString Text(char const* key) const { return Texts[QString("Service_Panel_") + key]; }

  template <class T>
  void AddSteps(char const* key, StepValueActionProperty<T>& property) const {
    std::vector<T> values;
    for (auto const& entry : EnumEntries<T>()) values.push_back(entry.first);
    Add(key, [&property] { return EnumName(property.Value()); }).AddButton(key, Text("Step"), [&property, values] {
      StepThrough(property, values);
    });
  }

  // The button sets an index offset of 0 to one that is shown as 3, and any other one to 0.
  void AddAxis(QString const& name, SensorProperty& axis, double scale) const {
    Add(
        "Axis", [&axis, scale] { return Fixed(axis.Value() * scale); }, name);
    Add(
        "Range", [&axis, scale] { return Fixed(axis.Min() * scale, 1) + " … " + Fixed(axis.Max() * scale, 1); }, name);
    Add(
        "ZeroOffset", [&axis, scale] { return Fixed(axis.ZeroOffset() * scale); }, name);
    Add(
        "IndexOffset", [&axis, scale] { return Fixed(axis.IndexOffset() * scale); }, name)
        .AddButton("Index" + name, Text("SetReset"),
                   [&axis, scale] { axis.SetIndexOffset(axis.IndexOffset() == 0 ? 3 / scale : 0); });
  }

  FunctionPanelVM& Panel;
  IDevice& Device;
  Lexicon const& Texts;
};

void NodePanel(PanelBuilder const& panel, Node& node) {
  panel.Add("SerialNumber", [&node] { return QString::number(node.SerialNumber()); });
  panel.Add("State", [&device = panel.Device] { return EnumName(device.State()); });
  panel.Add("Documents", [&node] { return node.Documents().join(", "); });
  panel.Add("Versions", [&node] { return node.Versions().join(", "); });
  panel.Add("ProductionDate", [&node] { return node.ProductionDateString(); });
  panel.Add("CalibrationDate", [&node] { return node.CalibrationDateString(); });
  panel.Add("CurrentTime", [&node] { return Stamp(node.CurrentTime()); });
}

void StatusPanel(PanelBuilder const& panel, Node& node) {
  panel.Add("ShakeWarning", [&node] { return YesNo(node.HasShakeWarning()); })
      .AddButton("AcknowledgeShake", panel.Text("Acknowledge"), [&node] { node.AcknowledgeShakeWarning(); });
  panel.Add("TempWarning", [&node] { return YesNo(node.HasTemperatureWarning()); })
      .AddButton("AcknowledgeTemp", panel.Text("Acknowledge"), [&node] { node.AcknowledgeTemperatureWarning(); });
  panel.Add("ShakeWarningEnabled", [&node] { return YesNo(node.ShakeWarningEnabled()); })
      .AddButton("ToggleShake", panel.Text("Toggle"),
                 [&node] { node.SetWarningsEnabled(!node.ShakeWarningEnabled(), node.TemperatureWarningEnabled()); });
  panel.Add("TempWarningEnabled", [&node] { return YesNo(node.TemperatureWarningEnabled()); })
      .AddButton("ToggleTemp", panel.Text("Toggle"),
                 [&node] { node.SetWarningsEnabled(node.ShakeWarningEnabled(), !node.TemperatureWarningEnabled()); });
  panel.Add("Direction", [&node] { return EnumName(node.Direction()); });
}

void TiltPanel(PanelBuilder const& panel, Tilt& tilt) {
  constexpr double ScaleFactor = 1000;  // to mm/m
  panel.AddAxis("X", tilt.X, ScaleFactor);
  panel.AddAxis("Y", tilt.Y, ScaleFactor);
  panel.AddAxis("Z", tilt.Z, ScaleFactor);
  panel.Add("Temperature", [&tilt] { return Fixed(tilt.Temperature.Value(), 1); });
}

void InclinometerPanel(PanelBuilder const& panel, Inclinometer& inclinometer) {
  panel.AddAxis("ZY", inclinometer.IncZY, 1);
  panel.AddAxis("ZX", inclinometer.IncZX, 1);
  panel.AddAxis("XY", inclinometer.IncXY, 1);
}

void BatteryPanel(PanelBuilder const& panel, Battery& battery) {
  panel.Add("StateOfCharge", [&battery] { return Fixed(battery.BatteryPercentage(), 0); });
  panel.Add("IsCharging", [&battery] { return YesNo(battery.IsCharging()); });
  panel.Add("HasLowBattery", [&battery] { return YesNo(battery.HasLowBattery()); });
}

void PsdPanel(PanelBuilder const& panel, Psd& psd) {
  panel.Add(
      "Axis", [&psd] { return Fixed(psd.X.Value().View); }, "X");
  panel.Add(
      "Axis", [&psd] { return Fixed(psd.Y.Value().View); }, "Y");
  panel.Add("Type", [&psd] { return EnumName(psd.PsdType()); });
}

void ViewPanel(PanelBuilder const& panel, View& view) {
  panel.AddSteps("Unit", view.Unit);
  panel.AddSteps("Resolution", view.Resolution);
  panel.Add("ViewId", [&view] { return EnumName(view.ViewId.Value()); }).AddButton("View", panel.Text("Step"), [&view] {
    StepThrough(view.ViewId, view.ViewId.ValidValues());
  });
  panel.Add("ValidViews", [&view] {
    QStringList names;
    for (DeviceView const one : view.ViewId.ValidValues()) names << EnumName(one);
    return names.join(", ");
  });
}

void OperationPanel(PanelBuilder const& panel, Operation& operation) {
  panel.AddSteps("Filter", operation.Filter);
  panel.Add("ZeroEnabled", [&operation] { return YesNo(operation.Zero.Enabled()); });
  auto const addButtons = [&panel](Row& row, QString const& name, SetStepActionProperty& step) {
    row.AddButton("Set" + name, panel.Text("Set"), [&step] { step.Activate(); });
    row.AddButton("Reset" + name, panel.Text("Reset"), [&step] { step.Deactivate(); });
  };
  addButtons(panel.Add("Zero", [&operation] { return EnumName(operation.Zero.Status()); }), "Zero", operation.Zero);
  for (auto const& [name, step] :
       {std::pair("X", &operation.XAxis), std::pair("Y", &operation.YAxis), std::pair("Z", &operation.ZAxis)}) {
    Row& row = panel.Add(
        "AxisCalibration", [axis = step] { return Stamp(axis->TimeStamp()); }, name);
    addButtons(row, QString(name) + "Axis", *step);
  }
}

void LaserPanel(PanelBuilder const& panel, Laser& laser) {
  panel.Add("Type", [&laser] { return EnumName(laser.Type()); });
  panel.Add("Beam", [&laser] { return QString(laser.IsOn() ? "ON" : "OFF"); })
      .AddButton("On", panel.Text("On"), [&laser] { laser.On(); })
      .AddButton("Off", panel.Text("Off"), [&laser] { laser.Off(); });
}

}  // namespace

void FunctionPanelVM::OnEnter() {
  auto const update = [this](auto&&...) {
    for (auto const& row : Rows) row->Update();
  };
  WhileShown(m_Function.DataUpdated, update);
  WhileShown(m_Function.ControlUpdated, update);
  WhileShown(m_Function.ConfigurationUpdated, update);
  WhileShown(m_Device.StateChanged, update);
  update();
}

std::vector<std::unique_ptr<FunctionPanelVM>> MakeFunctionPanels(IDevice& device, Lexicon const& lexicon) {
  std::vector<std::unique_ptr<FunctionPanelVM>> panels;
  auto const add = [&]<class Kind>(char const* name, void (*fill)(PanelBuilder const&, Kind&)) {
    if (Kind* const function = device.Function<Kind>())
      fill({*panels.emplace_back(std::make_unique<FunctionPanelVM>(name, device, *function)), device, lexicon},
           *function);
  };
  add("Node", NodePanel);
  add("Status", StatusPanel);
  add("Tilt", TiltPanel);
  add("Inclinometer", InclinometerPanel);
  add("View", ViewPanel);
  add("Operation", OperationPanel);
  add("Battery", BatteryPanel);
  add("Psd", PsdPanel);
  add("Laser", LaserPanel);
  return panels;
}

}  // namespace Kavrel::Orvo::Service

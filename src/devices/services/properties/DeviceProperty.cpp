#include "devices/services/properties/DeviceProperty.h"

#include "devices/services/functions/Function.h"

namespace Kavrel::Orvo {
namespace {

// Applies each value whose parameter the table has; returns whether one is new.
bool Apply(PropertyUpdate const& update, ParameterTable const& table) {
  bool isChanged = false;
  for (auto const& [id, value] : update.Parameters) {
    auto const parameter = std::ranges::find(table, id, &ParameterBase::Id);
    if (parameter != table.end()) isChanged |= (*parameter)->Update(value);
  }
  return isChanged;
}

}  // namespace

DevicePropertyBase::DevicePropertyBase(Function& function, std::uint8_t propertyId)
    : m_Function(function), m_PropertyId(propertyId) {
  function.m_Properties.push_back(this);
}

bool DevicePropertyBase::UpdateControl(PropertyUpdate const& update) { return Apply(update, Control); }

void DevicePropertyBase::UpdateConfiguration(PropertyUpdate const& update) {
  m_Enabled = true;
  Apply(update, Configuration);
}

void DevicePropertyBase::Reset() {
  for (auto* parameter : Control) parameter->Reset();
  UpdateData(nullptr);
}

ActionPropertyResult DevicePropertyBase::SetControlValue(std::uint8_t parameterId,
                                                         std::vector<PropertyValue> const& values) {
  m_Result = ActionPropertyResult(values.size());
  for (auto const& value : values) {
    m_Function.Write({m_PropertyId, {{parameterId, value}}},
                     [result = m_Result](bool isAccepted) mutable { result.Answer(isAccepted); });
  }
  return m_Result;
}

}  // namespace Kavrel::Orvo

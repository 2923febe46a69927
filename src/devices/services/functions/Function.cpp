#include "devices/services/functions/Function.h"

namespace Kavrel::Orvo {
namespace {

std::vector<std::uint8_t> Ids(std::vector<PropertyUpdate> const& updates) {
  std::vector<std::uint8_t> ids;
  for (auto const& update : updates) ids.push_back(update.PropertyId);
  return ids;
}

}  // namespace

void Function::UpdateData(PropertyMap<std::uint8_t> const& values) {
  bool isChanged = false;
  std::vector<std::uint8_t> ids;
  for (auto const& [id, value] : values) {
    ids.push_back(id);
    if (auto* const property = Property(id)) isChanged |= property->UpdateData(&value);
  }
  if (isChanged) DataUpdated(*this, ids);
}

bool Function::UpdateControl(std::vector<PropertyUpdate> const& updates) {
  bool isNews = !m_IsInitialized;
  for (auto const& update : updates) {
    if (auto* const property = Property(update.PropertyId)) isNews |= property->UpdateControl(update);
  }
  if (!isNews) return false;
  m_IsInitialized = true;
  ControlUpdated(*this, Ids(updates));
  return true;
}

void Function::UpdateConfiguration(std::vector<PropertyUpdate> const& updates) {
  for (auto const& update : updates) {
    if (auto* const property = Property(update.PropertyId)) property->UpdateConfiguration(update);
    auto const items = m_ConfigurationItems.find(update.PropertyId);
    if (items == m_ConfigurationItems.end()) continue;
    for (auto* const item : items->second) {
      auto const* const value = update.Parameters.Get(item->Id());
      if (!value) throw std::runtime_error("The configuration of a unit lacks a value");
      item->Update(*value);
    }
  }
  m_IsConfigured = true;
  ConfigurationUpdated(*this, Ids(updates));
}

void Function::Enable(std::initializer_list<std::uint8_t> propertyIds) {
  std::vector<PropertyUpdate> updates;
  for (auto const id : propertyIds) updates.push_back({id});
  UpdateConfiguration(updates);
}

std::vector<std::uint8_t> Function::Reset() {
  m_IsInitialized = false;
  std::vector<std::uint8_t> ids;
  for (auto* const property : m_Properties) {
    property->Reset();
    ids.push_back(property->PropertyId());
  }
  DataUpdated(*this, ids);
  ControlUpdated(*this, ids);
  return ids;
}

DevicePropertyBase* Function::Property(std::uint8_t id) const {
  auto const found = std::ranges::find(m_Properties, id, &DevicePropertyBase::PropertyId);
  return found != m_Properties.end() ? *found : nullptr;
}

void Function::Write(PropertyUpdate const& update, std::function<void(bool)> onDone) {
  if (m_Owner) m_Owner->Write(m_Identifier, update, std::move(onDone));
}

}  // namespace Kavrel::Orvo

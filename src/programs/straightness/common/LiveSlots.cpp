#include "programs/straightness/common/LiveSlots.h"

#include "gui/controls/devices/HighResolutionAngleSettingsVM.h"
#include "gui/dialogs/Dialogs.h"

namespace Kavrel::Orvo::Straightness {

void LiveSlots::OnEnter() {
  m_SlotsReplaced = m_Context.Services.DeviceManager.ConfigurationChanged.Subscribe([this] { MakeViews(); });
  MakeViews();
}

void LiveSlots::OnExit() {
  m_SlotsReplaced.Reset();
  ClearViews();
}

void LiveSlots::ClearViews() {
  m_Expansions.clear();
  for (auto const& view : *this) view->OnExit();
  Clear();
}

void LiveSlots::MakeViews() {
  ClearViews();
  ApplicationServices const& services = m_Context.Services;
  LiveDeviceServices const live{services.Units, services.Dialogs.Popups, &m_Context.LaserSettings};
  auto const& all = services.DeviceManager.Slots();
  for (auto slot = all.rbegin(); slot != all.rend(); ++slot) {
    QString const name = (*slot)->Specification.Name;
    auto const purpose = m_ShowsBore             ? LiveDevicePurpose::BoreCenter
                         : name == LaserSlotName ? LiveDevicePurpose::Laser
                                                 : LiveDevicePurpose::General;
    auto& view =
        Add(std::make_unique<LiveDeviceSlotVM>(**slot, live, services.Lexicon["DeviceSlot_Name_" + name], purpose));
    view.AdditionalContextMenuItems.Add(
        HighResolutionAngleSettingsVM::MenuItem(services.Dialogs.Popups, services.Settings));
    m_SetUp(view);
    view.OnEnter();
    // An enlarged view hides the other one.
    m_Expansions.push_back(view.DeviceExpanded.Subscribe([this](LiveDeviceSlotVM& expanded) {
      for (auto const& other : *this) other->SetIsInvisible(expanded.IsZoomed() && other.get() != &expanded);
    }));
  }
}

LiveDeviceSlotVM* LiveSlots::Named(char const* slotName) const {
  auto const found = std::ranges::find_if(*this, [&](auto const& view) { return view->SlotName() == slotName; });
  return found == end() ? nullptr : found->get();
}

}  // namespace Kavrel::Orvo::Straightness

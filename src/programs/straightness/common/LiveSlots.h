#pragma once

#include "gui/controls/devices/LiveDeviceSlotVM.h"
#include "programs/straightness/StraightnessContext.h"

namespace Kavrel::Orvo::Straightness {

// The live views of a page: the detector's, then the laser's. They exist while the page is shown.
class LiveSlots : public ObjectListModel<LiveDeviceSlotVM> {
 public:
  // `setUp` is called with each new view before it is entered, and may add menu entries.
  LiveSlots(StraightnessContext const& context, bool showsBore, std::function<void(LiveDeviceSlotVM&)> setUp)
      : m_Context(context), m_ShowsBore(showsBore), m_SetUp(std::move(setUp)) {}

  void OnEnter();
  void OnExit();
  // Null when there is no such slot.
  LiveDeviceSlotVM* Named(char const* slotName) const;

 private:
  void MakeViews();
  void ClearViews();

  StraightnessContext const& m_Context;
  bool const m_ShowsBore;
  std::function<void(LiveDeviceSlotVM&)> const m_SetUp;
  Subscription m_SlotsReplaced;
  std::vector<Subscription> m_Expansions;
};

}  // namespace Kavrel::Orvo::Straightness

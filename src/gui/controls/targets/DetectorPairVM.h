#pragma once

#include "gui/controls/targets/LaserTargetBaseVM.h"

namespace Kavrel::Orvo {

class DeviceManager;
class PopupStack;

// The laser targets of the movable detector (first slot) and the stationary one (second slot). They follow the slots
// between Setup and TearDown, also when the program declares new ones.
class DetectorPairVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(Kavrel::Orvo::LaserTargetBaseVM* LaserTargetS READ LaserTargetS CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::LaserTargetBaseVM* LaserTargetM READ LaserTargetM CONSTANT)
  COMMAND(ShowDeviceLists, [this] { OpenDeviceLists(); })

 public:
  DetectorPairVM(DeviceManager& deviceManager, PopupStack& popups, ITargetOffsetProvider* offsetProvider = nullptr);

  // Also searches for devices.
  void Setup();
  void TearDown();

  LaserTargetBaseVM* LaserTargetS() { return &m_TargetS; }
  LaserTargetBaseVM* LaserTargetM() { return &m_TargetM; }
  void SetOffsetProvider(ITargetOffsetProvider* provider);
  void SetCanOpenDetectorList(bool value);

 private:
  void OpenDeviceLists();
  void FollowSlots();
  void PairDemoDetectors(DeviceSlot const& slot, IDevice const* selected);

  DeviceManager& m_DeviceManager;
  PopupStack& m_Popups;
  LaserTargetBaseVM m_TargetS, m_TargetM;
  Subscription m_ConfigurationChanged, m_DeviceSelected;
};

}  // namespace Kavrel::Orvo

#pragma once

#include "devices/services/devices/DeviceManager.h"
#include "gui/framework/ForViews.h"

namespace Kavrel::Orvo {

// How strongly the running program smooths all values. The device manager keeps the level.
class FilterSelectionVM : public NotifyPropertyChangedBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(
      int CurrentFilterLevel READ CurrentFilterLevel WRITE SetCurrentFilterLevel NOTIFY CurrentFilterLevelChanged)
  Q_PROPERTY(int MaxFilterLevel READ MaxFilterLevel CONSTANT)

 public:
  explicit FilterSelectionVM(DeviceManager& deviceManager) : m_DeviceManager(deviceManager) {}

  int MaxFilterLevel() const { return DeviceManager::MaxFilterLevel; }
  int CurrentFilterLevel() const { return m_DeviceManager.CurrentFilterLevel(); }
  void SetCurrentFilterLevel(int value) {
    int const level = std::clamp(value, 0, MaxFilterLevel());
    if (level == CurrentFilterLevel()) return;
    m_DeviceManager.SetCurrentFilterLevel(level);
    NotifyPropertyChanged("CurrentFilterLevel");
  }
  Q_SIGNAL void CurrentFilterLevelChanged();

 private:
  DeviceManager& m_DeviceManager;
};

}  // namespace Kavrel::Orvo

#pragma once

#include <QPointer>

#include "foundation/types/Enumerations.h"
#include "platform/Routine.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/indexing/laser/LaserIndexOffsets.h"

namespace Kavrel::Orvo {
class ContextMenuItemVM;
class ILaserSettingsStorage;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Indexing {

class LaserIndexVM;

// The entry to laser indexing; a member of each program that offers it. While no indexing runs, it writes the old
// offsets back to any laser whose indexing was interrupted.
class LaserIndexing {
 public:
  static constexpr char const* MODULE = "LaserIndexing";

  explicit LaserIndexing(ApplicationServices const& services);
  ~LaserIndexing();

  // The entry for the menu of a live view. It is offered for a laser that lies flat.
  static std::unique_ptr<ContextMenuItemVM> MenuItem(Lexicon const& lexicon, std::function<void(IDevice&)> action,
                                                     QString const& componentName = "levelcalibration");

  // Replaces the device manager's slots with "Laser" and "Detector", and takes over the screen. The caller must have
  // left its page and stopped following its slots.
  void StartModule(ProgramType callingProgram, std::int32_t laserSerial, ILaserSettingsStorage& laserSettingsStorage);
  // Gives the screen back without raising BackRequested. Does nothing unless it runs.
  void StopModule();
  bool IsRunning() const { return m_Module != nullptr; }
  // Null unless it runs.
  LaserIndexVM* Module() const { return m_Module.get(); }

  // The user has left the indexing. The caller now declares its slots again; the old ones are destroyed by that.
  Event<> BackRequested;

 private:
  Routine Return();
  void HideTitle();

  ApplicationServices const m_Services;
  LaserIndexOffsets m_Offsets;
  std::unique_ptr<LaserIndexVM> m_Module;
  std::unique_ptr<LaserIndexVM> m_Stopped;  // its views are destroyed later
  QPointer<QObject> m_CallerView;
  QString m_CallerTitle;
  Subscription m_DeviceUpdated, m_StateEntered, m_TitleChanged;
  Routines m_Routines;
};

}  // namespace Kavrel::Orvo::Indexing

/*
 * Runs the indexing as a guest of another program: it puts the module's page on the screen, hides
 * the caller's title and later gives both back. When the user leaves, the state machine enters
 * Exit, Return waits one frame, and then StopModule and BackRequested follow. Between runs, every
 * device update is passed to the offsets, so that an interrupted laser gets its old ones back.
 */
#include "programs/indexing/LaserIndexing.h"

#include "devices/services/functions/Node.h"
#include "foundation/texts/Lexicon.h"
#include "gui/framework/Frame.h"
#include "programs/indexing/LaserIndexVM.h"

namespace Kavrel::Orvo::Indexing {

LaserIndexing::LaserIndexing(ApplicationServices const& services)
    : m_Services(services),
      m_Offsets(services.Config, services.Time),
      m_DeviceUpdated(services.DeviceManager.DeviceUpdated.Subscribe([this](IDevice& device) {
        // A run writes offsets of its own while the old ones are in the backup; restoring them
        // meanwhile would undo its work.
        if (!IsRunning()) m_Offsets.Restore(device);
      })),
      m_Routines(services.Frames) {}

// Defaulted here because std::unique_ptr needs the complete LaserIndexVM to delete it, and the
// header only declares it.
LaserIndexing::~LaserIndexing() = default;

std::unique_ptr<ContextMenuItemVM> LaserIndexing::MenuItem(Lexicon const& lexicon, std::function<void(IDevice&)> action,
                                                           QString const& componentName) {
  auto const canBeIndexed = [](IDevice const* device) {
    auto const* const node = device ? device->Function<Node>() : nullptr;
    return node && device->Type() == UnitType::Laser && device->HasFunction<Tilt>() &&
           node->Direction() == DeviceDirection::Horizontal;
  };
  return std::make_unique<ContextMenuItemVM>(componentName, lexicon["LaserCalibration_StartCalibration_Horizontal"],
                                             "Icon.CalibrateSpiritLevels", std::move(action), canBeIndexed);
}

void LaserIndexing::StartModule(ProgramType callingProgram, std::int32_t laserSerial,
                                ILaserSettingsStorage& laserSettingsStorage) {
  if (IsRunning()) {
    // Also puts the first caller's page back, so that m_CallerView below does not become the page
    // of the old module.
    StopModule();
    Log::Error(MODULE, u"Attempt to start laser indexing module while instance was already running");
  }
  m_Module = std::make_unique<LaserIndexVM>(m_Services, m_Offsets, callingProgram, laserSerial, laserSettingsStorage);
  m_StateEntered = m_Module->Fsm.Entered.Subscribe([this](LaserIndexFSMState state) {
    if (state == LaserIndexFSMState::Exit) m_Routines.Start(Return());
  });
  m_Module->OnEnter();

  LayoutRootViewModel& root = m_Services.Frame.Root;
  m_CallerView = root.ViewModel();
  HideTitle();
  m_TitleChanged = root.SubscribePropertyChanged("Title", [this] { HideTitle(); });
  root.SetViewModel(nullptr);  // without fading: the caller's views show slots that are gone
  root.SetViewModel(m_Module.get());
}

// The title area belongs to the calling program.
void LaserIndexing::HideTitle() {
  LayoutRootViewModel& root = m_Services.Frame.Root;
  // Clearing the title can call this function again through m_TitleChanged. The check ends that
  // and keeps the empty title from replacing the remembered one.
  if (root.Title().isEmpty()) return;
  m_CallerTitle = root.Title();
  root.SetTitle({});
}

void LaserIndexing::StopModule() {
  if (!IsRunning()) return;
  m_Routines.StopAll();
  // Both subscriptions end before the steps that would trigger them: OnExit may send the state
  // machine to Exit, which would start another Return, and HideTitle would clear the title
  // restored below.
  m_StateEntered.Reset();
  m_TitleChanged.Reset();
  m_Module->OnExit();
  // From here on IsRunning is false, but the object lives until the next stop replaces it.
  m_Stopped = std::move(m_Module);

  LayoutRootViewModel& root = m_Services.Frame.Root;
  root.SetViewModel(nullptr);
  root.SetViewModel(m_CallerView);
  root.SetTitle(m_CallerTitle);
}

Routine LaserIndexing::Return() {
  co_await NextFrame();  // the state machine is still in its transition
  StopModule();
  BackRequested();
}

}  // namespace Kavrel::Orvo::Indexing

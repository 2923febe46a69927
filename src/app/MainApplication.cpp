#include "app/MainApplication.h"

#include "foundation/AssetsManager.h"

namespace Kavrel::Orvo {

static constexpr char const* MODULE = "Application";

MainApplication::MainApplication(Clock const& clock, Host& host, FrameLoop& frames, QString const& dataFolder)
    : m_LogFile(dataFolder),
      m_ActionFailed(frames.ActionFailed.Subscribe([](auto const& error) { Log::Exception(MODULE, error); })),
      Frames(frames),
      Config(dataFolder),
      Lexicon(AssetsManager::Folder() + "/texts", Config.LoadConfig(Orvo::Lexicon::LEXICON_CONFIG_TAG)),
      Settings(Config, Units, Lexicon),
      Features(Config),
      Storage(dataFolder, Settings, host),
      Frame(Lexicon, Units, frames),
      Dialogs(Frame, Lexicon, frames),
      Background(frames),
      Sessions(frames, Storage, Settings, Lexicon, host, *this),
      m_Context(clock),
      m_BusManager(m_Context, {[this] { return Features.IsFeatureEnabled(Feature::KeepConnectionOnBtleTimeout); }}),
      m_ResourceManager(m_Context, Config),
      Messages(frames, m_Context),
      m_LanguageChanged(Lexicon.OnChangeLanguage.Subscribe(
          [this] { Config.SaveConfig(Orvo::Lexicon::LEXICON_CONFIG_TAG, Lexicon.CurrentLanguageCode()); })),
      m_LockedChanged(
          Sessions.SubscribePropertyChanged("IsLocked", [this] { Frame.Root.SetIsEditable(!Sessions.IsLocked()); })),
      m_DeveloperModeChanged(Sessions.SubscribePropertyChanged(
          "IsDeveloperMode", [this] { Frame.Root.SetIsDeveloperMode(Sessions.IsDeveloperMode()); })),
      m_StartedLoading(Sessions.StartedLoading.Subscribe([this](LoadedEventArgs const& program) {
        Frame.Root.SetLoadingProgramName(program.LoadedProgramName);
        Frame.Root.SetIsFastLoading(program.IsFastLoading);
        Frame.Root.SetIsLoading(true);
      })),
      m_StoppedLoading(Sessions.StoppedLoading.Subscribe([this] { Frame.Root.SetIsLoading(false); })) {
  Log::Info(MODULE, u"Application started");
}

MainApplication::~MainApplication() {
  Shutdown();
  Log::Info(MODULE, u"Application stopped");
}

void MainApplication::Start() {
  m_IsRunning = true;
  m_BusManager.Start();
  m_ResourceManager.Start();
}

void MainApplication::Shutdown() {
  if (!std::exchange(m_IsRunning, false)) return;
  try {
    Sessions.EndSession();
  } catch (std::exception const& exception) {
    Log::Exception(MODULE, exception);
  }
  m_ResourceManager.Shutdown();
  m_BusManager.Shutdown();
  for (auto const& interface : m_Interfaces) {
    try {
      interface->ShutDown();
    } catch (std::exception const& exception) {
      Log::Exception(MODULE, exception);
    }
  }
}

void MainApplication::LoadProgram(ProgramType program) {
  Log::Error(MODULE, u"Program {0} is not available", EnumName(program));
  Sessions.FinishedLoading();
}

void MainApplication::AddInterface(std::unique_ptr<IInterface> interface) {
  interface->Start();
  m_BusManager.AddInterface(interface->ID(), interface->Address());
  m_Interfaces.push_back(std::move(interface));
}

}  // namespace Kavrel::Orvo

#pragma once

#include "devices/bus/manager/BusManager.h"
#include "devices/demo/DemoSettings.h"
#include "devices/links/IInterface.h"
#include "devices/services/devices/DeviceSuperSystem.h"
#include "devices/services/devices/ExDialogService.h"
#include "devices/services/resources/ResourceMgr.h"
#include "gui/controls/menus/MenuItemVM.h"
#include "persistence/configuration/EncryptionService.h"
#include "programs/framework/ProgramHost.h"

namespace Kavrel::Orvo {

// The whole application but its window: every lasting service, built here in the order in which they need each other
// and handed over by constructor. What is named later is gone first. Lives on the main thread.
class MainApplication {
 public:
  // The folder takes everything that is kept: settings, measurements, logs.
  MainApplication(Clock const& clock, Host& host, FrameLoop& frames, QString const& dataFolder);
  ~MainApplication();

  // Finds and connects units from now on, and shows the main menu.
  void Start();
  // Ends the running program and then the device side, in order. May be called twice.
  void Shutdown();

 private:
  void AddInterface(std::unique_ptr<IInterface> interface);

  struct LogFile {
    explicit LogFile(QString const& folder) { Log::Enable(folder); }
    ~LogFile() { Log::Disable(); }
  };

  LogFile m_LogFile;
  Subscription m_ActionFailed;
  Host& m_Host;

 public:
  FrameLoop& Frames;
  ConfigManager Config;
  KeyFileEncryptionService Encryption;
  Orvo::Lexicon Lexicon;
  UnitAndResolutionHandler Units;
  SettingsManager Settings;
  FeatureService Features;
  Orvo::Storage Storage;
  Orvo::Frame Frame;
  Orvo::Dialogs Dialogs;
  RootMenuVM Menu;
  ThreadHelper Background;
  ProgramHost Programs;
  SessionManager Sessions;
  // The simulated units, which are always there.
  DemoSettings Simulation;

 private:
  // The device side, each with a thread of its own.
  InprocContext m_Context;
  BusManager m_BusManager;
  ResourceMgr m_ResourceManager;
  std::vector<std::unique_ptr<IInterface>> m_Interfaces;

 public:
  MessageProxy Messages;
  Orvo::DeviceManager DeviceManager;
  Orvo::DeviceSuperSystem DeviceSuperSystem;

 private:
  void WarnOfExDevice(QString const& title, QString const& message, std::function<void(bool isTicked)> const& closed);

  ExDialogService m_ExDialogService;
  Subscription m_LanguageChanged;
  Subscription m_LockedChanged;
  Subscription m_DeveloperModeChanged;
  Subscription m_StartedLoading;
  Subscription m_StoppedLoading;
  bool m_IsRunning = false;
};

}  // namespace Kavrel::Orvo

#pragma once

#include "app/HelpService.h"
#include "app/NativeEventListener.h"
#include "app/PowerManager.h"
#include "app/demo/BeltDemo.h"
#include "app/demo/GeometryDemo.h"
#include "app/demo/IndexingDemo.h"
#include "app/demo/ShaftDemo.h"
#include "app/demo/StraightnessDemo.h"
#include "app/demo/TrendDemo.h"
#include "app/demo/ValuesDemo.h"
#include "cloud/CirraneFacade.h"
#include "configuration/EncryptionService.h"
#include "configuration/FeatureService.h"
#include "devices/bus/manager/BusManager.h"
#include "devices/demo/DemoSettings.h"
#include "devices/demo/DemoWifiManager.h"
#include "devices/links/IInterface.h"
#include "devices/services/devices/DeviceSuperSystem.h"
#include "devices/services/devices/ExDialogService.h"
#include "devices/services/resources/ResourceMgr.h"
#include "email/FailoverEmailService.h"
#include "email/SendGridService.h"
#include "foundation/ThreadHelper.h"
#include "gui/camera/CameraManager.h"
#include "gui/controls/menus/MenuItemVM.h"
#include "gui/dialogs/Dialogs.h"
#include "gui/files/FileServices.h"
#include "gui/framework/Frame.h"
#include "programs/framework/ProgramHost.h"
#include "reports/ReportFactory.h"
#include "system/info/SoftwareUpdates.h"
#include "system/settings/SettingsServices.h"
#include "updates/firmware/DetectorUpdateService.h"

namespace Kavrel::Orvo {

class BTLEInterface;
class DetectorUpdateDialogVM;
class DeveloperVM;

// The whole application except its window: every long-lived service, built in dependency order and passed by
// constructor. Members are destroyed in reverse order. Lives on the main thread.
class MainApplication {
 public:
  static constexpr char const* MODULE = "Application";

  // The folder holds all stored data: settings, measurements, logs. With test devices enabled, they are added to the
  // simulated devices and the language is English.
  MainApplication(Clock const& clock, Host& host, FrameLoop& frames, QString const& dataFolder,
                  bool isTestDevicesEnabled = false);
  ~MainApplication();

  // To be set before Start: whether there are devices at all, and whether simulated ones are among them.
  bool UseInprocBus = true;
  bool UseDemoInterface = true;

  // Finds and connects devices from now on, and shows the main menu.
  void Start();
  // Ends the running program and then the device side, in order. May be called twice.
  void Shutdown();

 private:
  void AddInterface(std::unique_ptr<IInterface> interface);

  struct LogFile {
    LogFile(QString const& folder, Host const& host);
    ~LogFile();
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
  // Outlives the popups: it waits for running work, which a PDF viewer ends when it is destroyed.
  ThreadHelper Background;
  Orvo::Frame Frame;
  Orvo::Dialogs Dialogs;
  RootMenuVM Menu;
  ProgramHost Programs;
  SessionManager Sessions;
  SendGridService MailDelivery;
  FailoverEmailService Email{{&MailDelivery}};
  CirraneFacade Cloud{Frames, Background, Config, Encryption, Storage, m_Host};
  FileServices Files;
  CameraManager Camera{Files};
  HelpService Help{Files, Frame.Root, Programs};
  ReportFactory Reports;
  DemoWifiManager Wifi{Frames};
  SoftwareUpdates Updates{Files, Config, Encryption};
  SettingsServices System{Frame, Lexicon, Config, Encryption, Features, Sessions, Files, Wifi, Updates};
  // The simulated devices.
  DemoSettings Simulation;
  std::optional<TestSettings> TestSimulation;

 private:
  // The device side, each with a thread of its own.
  InprocContext m_Context;
  BusManager m_BusManager;
  ResourceMgr m_ResourceManager;
  std::vector<std::unique_ptr<IInterface>> m_Interfaces;
  BTLEInterface* m_BTLEInterface = nullptr;  // one of m_Interfaces; null before Start

 public:
  MessageProxy Messages;
  Orvo::DeviceManager DeviceManager;
  Orvo::DeviceSuperSystem DeviceSuperSystem;

 private:
  void WarnOfExDevice(QString const& title, QString const& message, std::function<void(bool isTicked)> const& closed);

  // Keys for developers: Page Up and Page Down change the language, F10 opens the page on which they try out devices.
  void OnKeyDown(int key);
  void OpenDeveloperPage();
  void OpenDetectorUpdate();

  IndexingDemo m_IndexingDemo{Frames, Simulation, Frame.Root};
  BeltDemo m_BeltDemo{Frames, Simulation, Programs};
  GeometryDemo m_GeometryDemo{Frames, Simulation, Programs};
  ShaftDemo m_ShaftDemo{Frames, Simulation, Programs};
  TrendDemo m_TrendDemo{Frames, Simulation, Programs};
  StraightnessDemo m_StraightnessDemo{Frames, Simulation, Programs};
  ValuesDemo m_ValuesDemo{Frames, Simulation, Programs};
  ExDialogService m_ExDialogService;
  std::unique_ptr<DeveloperVM> m_DeveloperPage;  // while it is open
  DetectorUpdateService m_DetectorUpdateService;
  std::unique_ptr<DetectorUpdateDialogVM> m_DetectorUpdate;  // while it is open
  KeyListener m_Keys;
  NativeEventListener m_NativeEvents;
  PowerManager m_PowerManager;
  Subscription m_KeyDown;
  Subscription m_LanguageChanged;
  Subscription m_LockedChanged;
  Subscription m_DeveloperModeChanged;
  Subscription m_StartedLoading;
  Subscription m_StoppedLoading;
  Subscription m_OrganizationChanged;
  bool m_IsRunning = false;
};

}  // namespace Kavrel::Orvo

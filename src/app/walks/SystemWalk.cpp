#include "app/walks/FileSteps.h"
#include "configuration/TimeAndDateManager.h"
#include "gui/controls/progress/BlockingProgressVM.h"
#include "gui/dialogs/input/GenericNumericInput.h"
#include "gui/dialogs/popups/Dialog.h"
#include "gui/files/share/ShareDialogVM.h"
#include "system/info/SystemInfoVM.h"
#include "system/settings/DeviceListSettingsVM.h"
#include "system/settings/DeviceSettingsVM.h"
#include "system/settings/TimeAndDateSettingsVM.h"
#include "system/wifi/WIFISettingsVM.h"
#include "updates/tests/BundleSigner.h"

namespace Kavrel::Orvo {
namespace {

class SystemWalk : public testing::Test {
 protected:
  SystemWalk() { qputenv("ORVO_USB_FOLDER", Stick.path().toLocal8Bit()); }

  void Restart() {
    App.reset();
    App = std::make_unique<AppWindow>(Folder.path());
  }
  SidebarMenuVM& Menu() {
    return dynamic_cast<SidebarMenuVM&>(*App->Application.Frame.Root.LeftSideVM().ContentModel());
  }
  template <class T = SideMenuItemBase>
  T& Open(QString const& name) {
    App->Tap("mainmenu/settings");
    Select(name);
    return dynamic_cast<T&>(*Menu().ItemContainer.MenuItem());
  }
  // Without a tap: the row may be scrolled out of view.
  void Select(QString const& name) {
    for (auto const& page : Menu().MenuItems) {
      if (page->ComponentName() == name) Menu().Select(page.get());
    }
    App->RunReally(std::chrono::milliseconds(400));
  }
  template <class T>
  T& Popup() {
    App->Until([&] { return FileSteps(*App).Popup<T>() != nullptr; }, "the popup");
    return *FileSteps(*App).Popup<T>();
  }
  void UseTheNewerDisplayUnit(QString const& systemVersion) {
    App->Host.CanInstall = true;
    App->Host.SystemProperties = {{"ro.product.device", "rq17"}, {"ro.amobile.software.version", systemVersion}};
    App->Host.BatteryAnswer = BatteryCharge{80};
    App->Host.FreeSpaceAnswer = 9'000'000'000;
  }
  void WaitForHostCall(QString const& name) {
    App->Until([&] { return !App->Host.TakeCalls().filter(name).isEmpty(); }, qPrintable(name));
  }

  QTemporaryDir Folder, Stick;
  std::unique_ptr<AppWindow> App = std::make_unique<AppWindow>(Folder.path());
};

TEST_F(SystemWalk, TheSentLogsHoldTheLatestError) {
  EXPECT_FALSE(Open<SystemInfoVM>("System").Software()->OffersUpdates());
  App->Picture("settings-system");
  Log::Error("Walk", u"Something has just gone wrong");
  App->TapText("Send logs");
  // Without e-mail there is the stick.
  Popup<ShareDialogVM>();
  App->Picture("settings-system-logs");
  App->TapText("USB stick");
  QString const copy = Stick.filePath("Kavrel/logFiles.zip");
  App->Until([&] { return QFile::exists(copy); }, "the copy");
  ZipReader const archive(copy);
  EXPECT_TRUE(archive.Read(archive.Entries().at(0).Name, 1 << 20).contains("Something has just gone wrong"));
}

TEST_F(SystemWalk, EachHiddenModeNeedsItsOwnCode) {
  MainApplication& application = App->Application;
  application.Config.SaveConfig("menu.beta_code", "1111");
  application.Config.SaveConfig("menu.developer_code", "4711");
  application.Settings.SetIsBeta(true);
  Open("Feature");
  App->TapText("Record Unfiltered");
  EXPECT_TRUE(FeatureService(application.Config).IsFeatureEnabled(Feature::RecordUnfiltered));
  App->Picture("settings-beta");
  Select("System");
  for (int const code : {1111, 4711}) {
    App->TapText("Developer mode");
    Popup<GenericNumericInput>().SubmitCommand()->Execute(code);
    App->Run(1);
    EXPECT_EQ(application.Sessions.IsDeveloperMode(), code == 4711);
  }
  App->TapText("Beta mode");
  EXPECT_FALSE(application.Settings.IsBeta());
  App->Picture("settings-modes");
  App->TapText("Done");

  Open("Dev");
  App->TapText("Warn");
  EXPECT_EQ(Log::MinLogLevel(), LogLevel::Warn);
  App->Picture("settings-developer");
  auto const* const rows = Menu().ItemContainer.MenuItem()->property("DeveloperSettings").value<ObjectListModelBase*>();
  rows->At(rows->Count() - 1)->setProperty("IsEnabled", true);
  EXPECT_TRUE(application.Frame.Root.FPSUpdateRunning());
  QQuickItem* scroller = &App->Element("root/rightsidebar/showmemory");
  while (!scroller->inherits("QQuickFlickable")) scroller = scroller->parentItem();
  scroller->setProperty("contentY", App->Element("root/rightsidebar/showmemory").y());
  App->TapText("Show memory");
  App->TapText("Show language switcher");
  App->Run(1.5);
  EXPECT_TRUE(application.Frame.Root.MemCount().contains("PSS"));
  EXPECT_TRUE(application.Frame.Root.ShowLanguageChanger());
  App->Picture("settings-developer-overlays");
  scroller->setProperty("contentY", 0);
  App->TapText("Try out units");
  App->Picture("developer-units");
}

TEST_F(SystemWalk, ABundleIsInstalledAndItsAppsFollowAfterTheRestart) {
  BundleSigner const signer;
  signer.Write(Stick.filePath("Spring.rud"),
               BundleXml(PackageXml("Firmware", "F", "12") + PackageXml("Application", "A", "2.0", {"F 12"})),
               {"F.bin", "A.bin"});
  App->Application.Config.SaveConfig("updates.public_key", signer.PublicKey.constData());
  Restart();
  UseTheNewerDisplayUnit("V11.0");
  App->Host.Apps = {{"com.android.clock", "Main", "Clock", ""}, {"org.example.notes", "Main", "Notes", ""}};
  SoftwareListVM& list = *Open<SystemInfoVM>("System").Software();
  App->TapText("Search again");
  App->Until([&] { return !list.IsSearching() && list.AvailableApps.Count() > 0; }, "the lists");
  EXPECT_EQ(list.AvailableUpdates.Count(), 1);
  EXPECT_EQ(list.AvailableApps.Count(), 1);
  OnlineUpdate release;
  release.Name = "10.2.0";
  release.Provider = "App Center";
  App->Application.Updates.Releases.UpdatesAvailable({&release});
  release.SetState(OnlineUpdateState::Downloading);
  release.SetProgress(0.4);
  App->Picture("settings-updates");

  QFile::rename(Stick.filePath("Spring.rud.sig"), Stick.filePath("away"));
  App->TapText("Spring.rud");
  App->TapText("Yes");
  App->Until([&] { return Popup<Dialog>().Title() == "The update failed"; }, "the refusal");
  EXPECT_EQ(App->Application.Dialogs.Popups.List().size(), 1u);
  App->Picture("settings-update-refused");
  App->TapText("OK");

  QFile::rename(Stick.filePath("away"), Stick.filePath("Spring.rud.sig"));
  App->Run(1);
  App->Until([&] { return !list.IsSearching(); }, "the list");
  App->TapText("Spring.rud");
  App->TapText("Yes");
  WaitForHostCall("InstallSystemUpdateForOrvoRud");
  App->Host.InstallationProgress(35);
  EXPECT_EQ(App->Application.Dialogs.Popups.List().size(), 1u);
  EXPECT_EQ(Popup<BlockingProgressVM>().Progress(), 35);
  EXPECT_FALSE(Popup<BlockingProgressVM>().CanCancel());
  App->Picture("settings-update-progress");
  App->Host.InstallationProgress(100);
  App->Until([&] { return !App->HasPopup(); }, "the end");

  Restart();
  UseTheNewerDisplayUnit("V12.0");
  App->Application.Updates.Resume();  // at the start, the scripted host could not install yet
  WaitForHostCall("InstallApkForOrvoRud");
  App->Host.InstallationFinished(3);
  EXPECT_EQ(Popup<Dialog>().Title(), "The update failed");
}

TEST_F(SystemWalk, CancellingTheCopyInstallsNothingAndShowsNoFailure) {
  BundleSigner const signer;
  signer.Write(Stick.filePath("Spring.rud"), BundleXml(PackageXml("Application", "A", "2.0")), {"A.bin"});
  App->Application.Config.SaveConfig("updates.public_key", signer.PublicKey.constData());
  Restart();
  UseTheNewerDisplayUnit("V11.0");
  SoftwareUpdates& updates = App->Application.Updates;
  bool hasEnded = false;
  Subscription const ended = updates.InstallationEnded.Subscribe([&] { hasEnded = true; });
  updates.Install({.Name = "Spring.rud", .Path = Stick.filePath("Spring.rud"), .Type = {}, .Description = {}});
  // Without a tap: so small a file is copied before the window takes taps.
  Popup<BlockingProgressVM>().AbortCommand()->Execute();
  App->Until([&] { return hasEnded; }, "the end");
  EXPECT_FALSE(App->HasPopup());
  EXPECT_TRUE(App->Host.TakeCalls().filter("Install").isEmpty());
  updates.Resume();
  EXPECT_FALSE(App->HasPopup());
}

TEST_F(SystemWalk, ASecuredNetworkIsAddedJoinedAndForgotten) {
  App->Application.Sessions.SetIsDeveloperMode(true);
  DemoWifiManager& wifi = App->Application.Wifi;
  // Made first, so that it is listed above the networks that the manager invents.
  WIFINetwork& plant = wifi.CreateNetwork("<b>Plant</b>", "", WifiSecurity::WPA_PSK);
  auto& page = Open<WIFISettingsVM>("WifiComponentName");
  App->Picture("settings-wifi-off");
  App->TapText("Use Wi-Fi");
  EXPECT_TRUE(wifi.IsScanning());
  App->TapText(plant.SSID);
  App->Write("root/password", "1234");
  EXPECT_FALSE(App->Element("root/connect").property("usable").toBool());
  App->Write("root/password", "5");
  App->Tap("root/connect");
  EXPECT_EQ(wifi.CurrentNetwork(), &plant);
  EXPECT_EQ(page.Description(), "<b>Plant</b> (simulated)");
  App->Run(3);
  App->Picture("settings-wifi");

  page.DetailsCommand()->Execute(QVariant::fromValue(page.Networks.At(1)));
  App->Picture("settings-wifi-details");
  App->Application.Dialogs.Popups.CloseAll();
  page.ForgetCommand()->Execute(QVariant::fromValue(page.Networks.At(1)));
  EXPECT_FALSE(plant.IsConfigured());
  App->Run(1);
  App->TapText("Add network");
  App->Write("root/ssid", "Workshop");
  App->Picture("settings-wifi-add");
  App->Tap("root/connect");
  EXPECT_TRUE(std::ranges::any_of(page.Networks, [](auto const& row) { return row->SSID() == "Workshop"; }));
  App->Run(1);
  App->TapText("Done");
  EXPECT_FALSE(wifi.IsScanning());

  Restart();
  EXPECT_TRUE(App->Application.Wifi.IsEnabled());
}

TEST_F(SystemWalk, ThePagesThatNoMenuListsCanBeAdded) {
  MainApplication& application = App->Application;
  TimeAndDateManager clock;
  Open("Resolution");
  auto const show = [&](auto page, QString const& picture) -> auto& {
    auto& added = Menu().AddItem(std::move(page));
    Menu().Select(&added);
    App->Picture(picture);
    return added;
  };
  show(std::make_unique<TimeAndDateSettingsVM>(clock, application.Settings), "settings-time");
  App->TapText("Zone");
  App->Picture("settings-zones");
  App->TapText("Format");
  App->Picture("settings-time-format");
  auto& devices = show(std::make_unique<DeviceListSettingsVM>(application.DeviceSuperSystem, application.Lexicon),
                       "settings-devices");
  App->Run(3);
  EXPECT_EQ(devices.DeviceList()->Devices.Count(), 0);  // the simulated ones are not listed
  show(std::make_unique<DeviceSettingsVM>(), "settings-display");
  EXPECT_EQ(devices.DeviceList(), nullptr);
  EXPECT_TRUE(application.DeviceManager.AutoAssign());
}

}  // namespace
}  // namespace Kavrel::Orvo

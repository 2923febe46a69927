#include <gmock/gmock.h>

#include "app/walks/FileSteps.h"
#include "app/walks/ReportSteps.h"
#include "app/walks/ValuesSteps.h"
#include "cloud/tests/CloudServer.h"
#include "platform/Files.h"
#include "system/cloud/CirraneConnectionSettingsVM.h"
#include "testing/Printers.h"

namespace Kavrel::Orvo {
namespace {

class CloudWalk : public testing::Test {
 protected:
  // Null while it is not shown.
  CirraneConnectionSettingsVM* ShownPage() {
    SidebarVM const& sidebar = App.Application.Frame.Root.LeftSideVM();
    auto* const menu = sidebar.IsOpen() ? dynamic_cast<SidebarMenuVM*>(sidebar.ContentModel()) : nullptr;
    return menu ? dynamic_cast<CirraneConnectionSettingsVM*>(menu->ItemContainer.MenuItem()) : nullptr;
  }
  CirraneConnectionSettingsVM& Page() {
    App.Until([&] { return ShownPage() != nullptr; }, "the cloud page");
    return *ShownPage();
  }
  void OpenPage() {
    App.Run(PopupStack::FadeTime + 0.1);  // the menu is idle again when its last popup has faded
    App.Tap("mainmenu/cirranepromotion");
    if (!App.Application.Cloud.IsPaired()) {
      App.Picture("cloud-promotion");
      App.TapText("Open cloud settings");
    }
    Page();
  }
  void ClosePage() {
    App.TapText("Done");
    App.Until([&] { return ShownPage() == nullptr; }, "the main menu");
  }
  void Pair(CloudServer::Account& account) {
    App.Until([&] { return !Page().Code().isEmpty(); }, "a code");
    App.Picture("cloud-code");
    Server.Confirm(Page().Code(), account);
    App.Until([&] { return !Page().ClientName().isEmpty(); }, "the account");
    EXPECT_EQ(App.Application.Settings.CompanyName(), account.Organization);
  }
  void WaitForUploads() {
    App.Run(0.1);
    App.Until([&] { return App.Application.Cloud.IsUpToDate(); }, "the uploads");
  }
  void WaitForDownloads(FileSteps const& manager) {
    FileListVM const& list = manager.Popup<FileManagerVM>()->List;
    App.Until(
        [&] { return !list.IsLoading() && std::ranges::none_of(list.AllFileItems(), &FileItemVM::IsDownloading); },
        "the downloads");
  }
  QByteArray Local(QString const& name) const { return ReadFile(Folder.filePath("Measurements/" + name), 16 << 20); }

  CloudServer Server;
  QTemporaryDir Folder;
  AppWindow App{Folder.path()};
};

TEST_F(CloudWalk, PairsUploadsDownloadsAndChangesTheAccount) {
  OpenPage();
  EXPECT_FALSE(Page().IsSetUp());
  App.Picture("cloud-not-set-up");
  ClosePage();
  App.Application.Config.SaveConfig("cloud.endpoint", Server.Endpoint());
  OpenPage();
  Pair(Server.North);
  App.Picture("cloud-paired");
  ClosePage();

  App.Tap("mainmenu/values");
  App.Tap("values/placeA/11111");
  auto& program = dynamic_cast<Values::ValuesProgram&>(*App.Application.Programs.Running());
  App.Until([&] { return program.Logic.CanManualTakeValue(); }, "the device");
  App.Tap("values/measure");
  TakeValue(App);
  ReportSteps const report(App);
  report.Open();
  report.Finish("Pump 7");
  QString const pdf = QFileInfo(report.SavePdf(false)).fileName();
  WaitForUploads();

  auto const& files = Server.North.Files;
  ASSERT_EQ(files.size(), 2);
  QString const id = ReadMeasurementId(Folder.filePath("Measurements/" + files[0].Name));
  EXPECT_FALSE(QUuid(id).isNull());
  EXPECT_EQ(files[0].Request["ApplicationType"].toString(), "Measurement");
  EXPECT_EQ(files[0].Request["Tags"].toObject(),
            (QJsonObject{{"MeasurementId", id}, {"Program", "Values"}, {"Category", "measurement"}}));
  EXPECT_EQ(files[1].Name, pdf);
  EXPECT_EQ(files[1].Request["ApplicationType"].toString(), "Report");
  EXPECT_EQ(files[1].Request["Tags"].toObject(), (QJsonObject{{"MeasurementId", id}, {"Category", "Pdf"}}));
  for (auto const& file : files) EXPECT_TRUE(file.Content == Local(file.Name));

  App.Application.Sessions.EndSession();
  App.Application.Programs.LoadProgram(ProgramType::MainMenu);
  QFile::remove(Folder.filePath("Measurements/" + files[0].Name));
  FileSteps const manager(App);
  manager.Open();
  manager.Press("source");
  App.TapText("Cloud");
  EXPECT_THAT(manager.Names(), testing::UnorderedElementsAre(files[0].Name, pdf));
  App.Picture("cloud-files");
  for (auto const& file : files) {
    manager.Download(file.Name);
    WaitForDownloads(manager);
  }
  // The report was here already, and has got no copy.
  EXPECT_THAT(QDir(Folder.filePath("Measurements")).entryList(QDir::Files),
              testing::UnorderedElementsAre(files[0].Name, pdf));
  WaitForUploads();
  EXPECT_TRUE(files[0].Content == Local(files[0].Name));
  EXPECT_EQ(Server.Methods.filter(".files.new").size(), 2);
  for (auto const& file : files) EXPECT_EQ(file.Uploads, 1);
  App.Application.Dialogs.Popups.CloseAll();

  OpenPage();
  App.Window->resize(1024, 600);
  Server.IsReachable = false;
  Server.DropConnections();
  App.Until([&] { return !Page().IsConnected(); }, "the loss");
  App.Picture("cloud-offline");
  Server.IsReachable = true;
  App.TapText("Unpair");
  App.TapText("Yes");
  EXPECT_EQ(App.Application.Settings.CompanyName(), "North plant");
  Pair(Server.South);
  WaitForUploads();
  EXPECT_EQ(Server.South.Files.size(), 2);

  App.Window->resize(1920, 1080);
  Server.South.Organization = "South yard, department of rotating equipment and reliability";
  Server.Publish();
  App.Until([&] { return App.Application.Settings.CompanyName() == Server.South.Organization; }, "the new name");
  App.Picture("cloud-renamed");
}

TEST_F(CloudWalk, APairingThatTheServiceEndsIsToldInTheMainMenuOnce) {
  App.Application.Config.SaveConfig("cloud.endpoint", Server.Endpoint());
  OpenPage();
  Pair(Server.North);
  ClosePage();
  App.Tap("mainmenu/values");
  App.Element("values/placeA/11111");
  Server.RevokeTokens();
  Server.EndAccess();
  App.Until([&] { return !App.Application.Cloud.IsPaired(); }, "the end of the pairing");
  App.Run(2);
  EXPECT_FALSE(App.HasPopup());
  QByteArray const picture = "taken after the end";
  WriteFile(Folder.filePath("Media/leak.png"), picture);

  App.Application.Programs.LoadProgram(ProgramType::MainMenu);
  App.Until([&] { return App.HasPopup(); }, "the message");
  App.Picture("cloud-pairing-ended");
  App.TapText("OK");
  OpenPage();
  EXPECT_FALSE(Page().IsPaired());
  Pair(Server.South);
  WaitForUploads();
  ASSERT_EQ(Server.South.Files.size(), 1);
  EXPECT_EQ(Server.South.Files[0].Content, picture);
  ClosePage();
  App.Run(2);
  EXPECT_FALSE(App.HasPopup());
}

TEST_F(CloudWalk, ASlowDownloadShowsInItsRowAndTheListStaysInPlace) {
  for (int i = 100; i < 160; ++i) {
    Server.North.Files.push_back(
        {QString("Fan %1.pdf").arg(i), QByteArray::number(i), QJsonObject{{"Tags", QJsonObject{{"Category", "Pdf"}}}}});
  }
  CirraneFacade& cloud = App.Application.Cloud;
  App.Application.Config.SaveConfig("cloud.endpoint", Server.Endpoint());
  cloud.Tokens.SetRefreshToken({Server.NewRefreshToken(Server.North), "Refresh", Server.TokenUrl});
  cloud.StartAsync(false);
  WaitForUploads();
  FileSteps const manager(App);
  manager.Open();
  manager.Press("source");
  App.TapText("Cloud");
  QStringList const names = manager.Names();
  ASSERT_EQ(names.size(), 60);
  auto const row = [&](int index) -> QQuickItem& {
    return App.Element("files/" + QString::number(qHash(names[index])));
  };
  QQuickItem* const view = row(0).parentItem()->parentItem();
  view->setProperty("contentY", 30 * row(0).height());
  double const top = row(32).mapToScene({}).y();

  Server.Intercept = [](auto const& request) { return request.Head.startsWith("GET") ? "hang" : ""; };
  manager.Download(names[33]);
  App.TapAt(row(33).mapToScene({row(33).width() - 100, 40}));
  App.Until([&] { return Server.HttpRequests.size() >= 2; }, "the request");
  Server.Intercept = nullptr;
  manager.Download(names[32]);
  App.Until([&] { return QFile::exists(Folder.filePath("Measurements/" + names[32])); }, "the other file");
  manager.Names();
  EXPECT_EQ(Server.Methods.filter("getFileDownloadUri").size(), 2);
  EXPECT_TRUE(manager.Popup<FileManagerVM>()->List.FileItems.At(33)->IsDownloading());
  EXPECT_EQ(row(32).mapToScene({}).y(), top);
  App.Picture("cloud-downloading");
}

}  // namespace
}  // namespace Kavrel::Orvo

#include <gmock/gmock.h>

#include "app/walks/FileSteps.h"
#include "app/walks/ReportSteps.h"
#include "cloud/tests/CloudServer.h"
#include "platform/Files.h"
#include "programs/values/ValuesProgram.h"
#include "system/cloud/CirraneConnectionSettingsVM.h"
#include "testing/Printers.h"

namespace Kavrel::Orvo {
namespace {

class CloudWalk : public testing::Test {
 protected:
  CirraneConnectionSettingsVM& Page() {
    auto& menu = dynamic_cast<SidebarMenuVM&>(*App.Application.Frame.Root.LeftSideVM().ContentModel());
    return dynamic_cast<CirraneConnectionSettingsVM&>(*menu.ItemContainer.MenuItem());
  }
  void Settle() {
    App.RunReally(std::chrono::milliseconds(400));
    App.Run(0.5);
  }
  void OpenPage() {
    Settle();
    App.Tap("mainmenu/cirranepromotion");
    App.Picture("cloud-promotion");
    App.TapText("Open cloud settings");
    Settle();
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
  QByteArray Local(QString const& name) const { return ReadFile(Folder.filePath("Measurements/" + name), 16 << 20); }

  CloudServer Server;
  QTemporaryDir Folder;
  AppWindow App{Folder.path()};
};

TEST_F(CloudWalk, PairsUploadsDownloadsAndChangesTheAccount) {
  OpenPage();
  EXPECT_FALSE(Page().IsSetUp());
  App.Picture("cloud-not-set-up");
  App.TapText("Done");
  App.Application.Config.SaveConfig("cloud.endpoint", Server.Endpoint());
  OpenPage();
  Pair(Server.North);
  App.Picture("cloud-paired");
  App.TapText("Done");
  Settle();

  App.Tap("mainmenu/values");
  App.Tap("values/placeA/11111");
  auto& program = dynamic_cast<Values::ValuesProgram&>(*App.Application.Programs.Running());
  App.Until([&] { return program.Logic.CanManualTakeValue(); }, "the device");
  App.Tap("values/measure");
  App.TapText("Take value");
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
  EXPECT_EQ(files[1].Request["Tags"].toObject(), (QJsonObject{{"Category", "Pdf"}}));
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
  for (int count = 2; auto const& file : files) {
    manager.Download(file.Name);
    App.Until([&] { return QDir(Folder.filePath("Measurements")).entryList(QDir::Files).size() == count; }, "the file");
    ++count;
  }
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
  EXPECT_EQ(App.Application.Settings.CompanyName(), "North plant");
  Pair(Server.South);
  WaitForUploads();
  EXPECT_EQ(Server.South.Files.size(), 2);  // the downloaded copy of the report has the same content
}

}  // namespace
}  // namespace Kavrel::Orvo

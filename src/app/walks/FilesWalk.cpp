#include <gmock/gmock.h>

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QPainter>

#include "app/walks/FileSteps.h"
#include "app/walks/ReportSteps.h"
#include "gui/dialogs/popups/Dialog.h"
#include "gui/files/FullScreenWindowPlaceholder.h"
#include "gui/files/mail/EmailViewVM.h"
#include "gui/files/pictures/ImagePopup.h"
#include "platform/Files.h"
#include "platform/Zip.h"
#include "programs/vibration/VibProgram.h"
#include "testing/HttpsServer.h"
#include "testing/Printers.h"

namespace Kavrel::Orvo {
namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::SizeIs, testing::StartsWith;

class FilesWalk : public testing::Test {
 protected:
  // An installation with e-mail, and a host that can't share.
  QString Install() {
    qputenv("ORVO_USB_FOLDER", Stick.path().toLocal8Bit());
    ConfigManager config(Folder.path());
    config.SaveConfig("email.base_address", Server.Address);
    config.SaveConfig("email.api_key", "XX.secret.key");
    config.SaveConfig("email.sender_address", "unit@maker.example");
    config.SaveConfig("email.reply_to", "reply@maker.example");
    config.SaveConfig("email.support_address", "help@maker.example");
    return Folder.path();
  }
  FilesWalk() { App.Host.IsAvailable = false; }

  SessionManager& Sessions() { return App.Application.Sessions; }
  void Store(ProgramType program, QString const& name) {
    Sessions().StartSession(program);
    Sessions().CurrentSession()->SetName(name);
    Sessions().LockAndSave({});
    Sessions().DropSession();
  }
  void Photo(QString const& name, QColor const& colour) {
    QImage photo(1600, 1200, QImage::Format_RGB32);
    photo.fill(colour);
    QPainter(&photo).fillRect(400, 500, 800, 400, Qt::darkGray);
    photo.save(Folder.filePath("Media/" + name));
  }
  void WaitFor(std::function<bool()> const& condition) { App.Until(condition, "the next step"); }
  // Taps a button of the next dialog, and returns its message.
  std::string Answer(QString const& button, QString const& picture = {}) {
    WaitFor([&] { return Files.Popup<Dialog>() != nullptr; });
    QString const message = Files.Popup<Dialog>()->Message();
    if (!picture.isEmpty()) App.Picture(picture);
    App.TapText(button);
    return message.toStdString();
  }
  void WaitForProgram() {
    App.Until([&] { return dynamic_cast<ProgramBase*>(App.Application.Programs.Running()); }, "the program");
  }
  void GoHome() {
    Sessions().EndSession();
    App.Application.Programs.LoadProgram(ProgramType::MainMenu);
  }
  std::string Send() {
    App.Tap("email/send");
    WaitFor([&] { return !Files.Popup<EmailViewVM>()->SendingInProgress(); });
    return Files.Popup<EmailViewVM>()->EmailSendProgress().toStdString();
  }

  QTemporaryDir Folder;
  QTemporaryDir Stick;
  HttpsServer Server;
  AppWindow App{Install()};
  FileSteps const Files{App};
  ReportSteps const Report{App};
};

TEST_F(FilesWalk, FromFinishingToOpeningAgain) {
  Files.Open();
  App.Picture("files-1-empty");
  App.TapText("Close");
  App.Run(0.6);
  Store(ProgramType::Values, "Conveyor frame");
  Photo("Coupling.jpg", {0x52, 0x7E, 0x9E});
  Photo("Nameplate.png", {0xEC, 0xB6, 0x00});

  App.Tap("mainmenu/vib");
  App.Tap("vib/choose");
  App.Tap("devicelists//31415");
  App.Application.Dialogs.Popups.CloseAll();
  App.Tap("vib/take");
  auto const readings = [&] {
    return dynamic_cast<Vib::VibProgram&>(*App.Application.Programs.Running()).DataModel.DetectorValues().size();
  };
  App.Until([&] { return readings() == 1; }, "the reading");
  Report.Open();
  App.Tap("report/photos");
  App.Tap("pictures/" + QString::number(qHash(QString("Coupling.jpg"))));
  App.Picture("files-2-photos");
  App.Tap("pictures/select");
  Report.WaitForReport();
  EXPECT_THAT(Sessions().CurrentSession()->GetAllReportRefs(), ElementsAre("/Media/Coupling.jpg"));
  Report.Finish("Exhaust fan 4");
  QString const pdf = QFileInfo(Report.SavePdf(false)).fileName();
  App.Tap("report/share");
  App.Picture("files-3-share");
  App.TapText("USB stick");
  EXPECT_THAT(Answer("OK"), HasSubstr("1 of 1"));
  EXPECT_THAT(PdfText(Stick.filePath("Kavrel/" + pdf)), HasSubstr("Exhaust fan 4"));
  GoHome();

  Files.Open();
  EXPECT_THAT(Files.Names(), SizeIs(5));
  Files.Press("sort");
  App.TapText("Name");
  EXPECT_THAT(Files.Names().first().toStdString(), StartsWith("Conveyor"));
  App.Picture("files-4-list");
  Files.Tap(pdf);
  WaitFor([&] { return Files.Popup<PdfViewerVM>()->Pages.Count() > 0; });
  App.TapText("Close");
  Files.Tap("Nameplate");
  WaitFor([&] { return !Files.Popup<ImagePopup>()->Photo.IsLoading(); });
  App.Picture("files-5-picture");
  App.TapText("Close");
  Files.Press("filter");
  App.Picture("files-6-filter");
  App.TapText("Vibration");
  Files.Press("done");
  ASSERT_THAT(Files.Names(), SizeIs(1));
  Files.Tap("Exhaust");
  WaitForProgram();
  EXPECT_TRUE(Sessions().IsLocked());
  EXPECT_EQ(readings(), 1);
  GoHome();

  Files.Open();
  Files.Edit("Conveyor");
  WaitForProgram();
  EXPECT_FALSE(Sessions().IsLocked());
  EXPECT_EQ(Sessions().CurrentSession()->ProgramType(), ProgramType::Values);
}

TEST_F(FilesWalk, ToTheStickAndBack) {
  Store(ProgramType::Shaft, "Pump 7");
  Photo("Nameplate.png", {0xEC, 0xB6, 0x00});
  Files.Open();
  QString const pump = Files.Names().filter("Pump").first();
  QByteArray const original = ReadFile(Folder.filePath("Measurements/" + pump), 1 << 20);
  QDir().mkpath(Stick.filePath("Kavrel"));
  WriteFile(Stick.filePath("Kavrel/" + pump), "of another team");
  WriteFile(Stick.filePath("Kavrel/Nameplate.png"), "older");
  Files.Press("select");
  Files.Press("all");
  App.Picture("files-7-ticked");
  Files.Press("share");
  App.TapText("USB stick");
  Answer("Replace", "files-8-clash");
  EXPECT_THAT(Answer("OK"), HasSubstr("2 of 2"));
  EXPECT_EQ(ReadFile(Stick.filePath("Kavrel/" + pump), 100), "of another team");
  Files.Press("share");
  App.TapText("USB stick");
  EXPECT_EQ(Answer("OK", "files-again"), "Files that were there already: 2");

  // The stick is pulled out at the question, and plugged in again.
  WriteFile(Stick.filePath("Kavrel/Nameplate.png"), "older");
  Files.Tap("Pump");
  Files.Press("share");
  App.TapText("USB stick");
  WaitFor([&] { return Files.Popup<Dialog>() != nullptr; });
  QDir().rename(Stick.path(), Stick.path() + "-out");
  Answer("Replace");
  WaitFor([&] { return Files.Popup<Dialog>() != nullptr; });
  EXPECT_FALSE(QFile::exists(Stick.path()));
  Answer("Skip", "files-9-pulled");
  EXPECT_THAT(Answer("OK"), HasSubstr("0 of 1"));
  Files.Press("share");
  App.TapText("USB stick");
  EXPECT_THAT(Answer("OK"), HasSubstr("Plug in"));
  App.TapText("Close");
  QDir().rename(Stick.path() + "-out", Stick.path());

  Files.Tap("Nameplate");
  Files.Tap("Pump");
  Files.Press("delete");
  EXPECT_THAT(Answer("Yes", "files-10-delete"), HasSubstr("Pump 7"));
  EXPECT_THAT(Files.Names(), SizeIs(1));
  Files.Press("select");
  QFile::link(Folder.filePath("email.api_key.dat"), Stick.filePath("Kavrel/Report.pdf"));
  Files.Press("source");
  App.TapText("USB stick");
  Files.Press("select");
  EXPECT_THAT(Files.Names().filter("Report"), IsEmpty());
  Files.Tap("Pump");
  App.Picture("files-11-stick");
  Files.Press("import");
  EXPECT_THAT(Answer("OK"), HasSubstr("1 of 1"));
  QString const numbered = QString(pump).replace(".zip", "_0.zip");
  EXPECT_EQ(ReadFile(Folder.filePath("Measurements/" + numbered), 1 << 20), original);
}

TEST_F(FilesWalk, CopiedAgainEachFileReplacesItsOwn) {
  QStringList const names{"Pump 3.pdf", "pump 3.pdf"};
  auto const copy = [&](QByteArray const& content) {
    for (QString const& name : names) WriteFile(Folder.filePath("Measurements/" + name), name[0].toLatin1() + content);
    Files.Press("share");
    App.TapText("USB stick");
  };
  for (QString const& name : names) WriteFile(Folder.filePath("Measurements/" + name), "");
  Files.Open();
  Files.Press("select");
  Files.Press("all");
  copy("1");
  Answer("OK");
  copy("2");
  Answer("Replace");
  Answer("Replace");
  EXPECT_THAT(Answer("OK"), HasSubstr("2 of 2"));
  QByteArray contents;
  QDir const folder(Stick.filePath("Kavrel"));
  for (QString const& name : folder.entryList(QDir::Files)) contents += ReadFile(folder.filePath(name), 10) + ' ';
  EXPECT_THAT(contents.split(' '), testing::UnorderedElementsAre("P2", "p2", ""));
}

TEST_F(FilesWalk, ByEmail) {
  Store(ProgramType::Shaft, "Pump 7");
  App.Application.Settings.AddEmail({"planner@plant.example", "foreman@plant.example", "store@plant.example"});
  Files.Open();
  QString const name = Files.Names().first();
  Files.Press("select");
  Files.Tap("Pump");
  Files.Press("share");
  App.TapText("E-mail");
  App.Picture("files-12-email");
  App.Tap("email/to");
  EXPECT_TRUE(App.IsAboveKeyboard("email/subject"));
  App.Write(App.Element("email/to"), "chief@plant.example");
  App.Press(Qt::Key_Return);
  App.Write(*App.Window->activeFocusItem(), "Pump 7 is aligned");
  Server.Status = 403;
  EXPECT_THAT(Send(), HasSubstr("has refused it (HTTP 403)"));
  App.Picture("files-13-refused");
  Server.Status = 202;
  EXPECT_THAT(Send(), HasSubstr("was sent to chief@plant.example"));
  App.Picture("files-14-sent");
  QJsonValue const attachment = QJsonDocument::fromJson(Server.Requests.at(1).Body)["attachments"][0];
  EXPECT_EQ(attachment["filename"].toString(), name);
  EXPECT_TRUE(Server.Requests.at(1).Body.contains("\"Pump 7 is aligned\""));
  EXPECT_EQ(QByteArray::fromBase64(attachment["content"].toString().toLatin1()),
            ReadFile(Folder.filePath("Measurements/" + name), 1 << 20));
  EXPECT_TRUE(Server.Requests.at(1).Head.contains("Bearer XX.secret.key\r"));
  EXPECT_FALSE(App.Application.Config.LoadConfig("email.api_key").contains("secret"));
  App.Tap("email/close");

  // Feedback to a server that never answers is cancelled; then the server is down.
  Server.Status = 0;
  App.Application.Files.Sharing.ShareLogs(Log::GetLogFiles());
  App.TapText("E-mail");
  App.TapText("A problem with a program");
  App.Picture("files-15-feedback");
  App.TapText("Next");
  EXPECT_TRUE(App.IsAboveKeyboard("email/send"));
  App.Tap("email/send");
  WaitFor([&] { return Server.Requests.size() == 3; });
  App.Picture("files-16-sending");
  App.Tap("email/close");
  EXPECT_EQ(Files.Popup<EmailViewVM>(), nullptr);
  App.Run(0.6);
  Server.Stop();
  Files.Press("share");
  App.TapText("E-mail");
  App.TapText("chief@plant.example");
  EXPECT_THAT(Send(), HasSubstr("Check the network"));
}

TEST_F(FilesWalk, ALongListKeepsItsPlaceAfterDeleting) {
  App.Window->resize(1024, 600);
  App.Application.Settings.SetFileManagerSortOption(SortOption::NameAsc);
  for (int i = 10; i < 50; ++i) WriteFile(Folder.filePath(QString("Measurements/Report %1.pdf").arg(i)), "");
  Files.Open();
  Files.Press("select");
  auto const row = [](QString const& name) { return "files/" + QString::number(qHash(name)); };
  QQuickItem* const list = App.Element(row("Report 10.pdf")).parentItem()->parentItem();
  list->setProperty("contentY", 20 * App.Element(row("Report 10.pdf")).height());
  Files.Tap("Report 32");
  Files.Press("delete");
  Answer("Yes");
  EXPECT_THAT(Files.Names(), SizeIs(39));
  App.Picture("files-long");
  EXPECT_EQ(App.Element(row("Report 30.pdf")).mapToItem(list, QPointF()).y(), 0);
}

TEST_F(FilesWalk, ATapThatSlipsTicksItsFileAndADragScrolls) {
  for (int i = 10; i < 30; ++i) WriteFile(Folder.filePath(QString("Measurements/Report %1.pdf").arg(i)), "");
  Files.Open();
  Files.Press("select");
  auto const ticked = [&] {
    auto const rows = Files.Popup<FileManagerVM>()->List.FileItems.Rows();
    return std::count_if(rows.begin(), rows.end(), [](FileItemVM const* row) { return row->IsCheckboxChecked(); });
  };
  App.Drag({400, 400}, {5, -15});
  EXPECT_EQ(ticked(), 1);
  App.Drag({400, 400}, {0, -200});
  EXPECT_EQ(ticked(), 1);
}

TEST_F(FilesWalk, ForeignFilesEndInAMessage) {
  // The tags of a measurement, without its data.
  Store(ProgramType::Shaft, "Pump");
  ZipReader const pump(App.Application.Storage.GetFileList({"*.zip", Location::Measurements}).at(0).filePath());
  ZipWriter hollow;
  for (auto const& entry : pump.Entries()) {
    hollow.Add(entry.Name, entry.Name == "data.xml" ? "<cut" : pump.Read(entry.Name, 1 << 20));
  }
  hollow.Write(Stick.filePath("hollow.zip"));
  QDir(Stick.path()).mkdir("Copy");
  WriteFile(Stick.filePath("Copy/text.png"), "the same name in another folder");
  WriteFile(Stick.filePath("cut.zip"), "PK\3\4");
  WriteFile(Stick.filePath("<b>bold<br>\n...pdf"), "%PDF-1.4 nothing");
  WriteFile(Stick.filePath("text.png"), "no picture");
  WriteFile(Stick.filePath(QString(200, 'W') + ".xlsx"), "");
  Files.Open();
  Files.Press("source");
  App.TapText("USB stick");
  EXPECT_THAT(Files.Names(), SizeIs(5));
  App.Picture("files-17-foreign");
  Files.Tap("<b>");
  WaitFor([&] { return Files.Popup<PdfViewerVM>()->HasFailed(); });
  App.TapText("Close");
  Files.Tap("text");
  WaitFor([&] { return Files.Popup<ImagePopup>()->Photo.HasFailed(); });
  App.TapText("Close");
  Files.Tap("WWW");
  EXPECT_THAT(Answer("OK"), HasSubstr("can't be shown"));
  Files.Tap("hollow");
  EXPECT_EQ(Answer("OK", "files-18-damaged"), App.Application.Lexicon["MainMenu_ErrorDialog_Body"].toStdString());
  EXPECT_NE(Files.Popup<FileManagerVM>(), nullptr);
  EXPECT_EQ(Sessions().CurrentSession(), nullptr);
}

TEST_F(FilesWalk, ThePlaceholderReportsItsArea) {
  App.Application.Dialogs.Popups.Show(std::make_unique<FullScreenWindowPlaceholder>());
  auto const area = [&] { return Files.Popup<FullScreenWindowPlaceholder>()->Area(); };
  App.Until([&] { return area().width() > 1200 && area().height() > 700; }, "the area");
  EXPECT_TRUE(QRectF(0, 0, 1280, 800).contains(area()));
}

}  // namespace
}  // namespace Kavrel::Orvo

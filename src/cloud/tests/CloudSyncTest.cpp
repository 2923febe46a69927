#include <QProcess>
#include <QScopeGuard>
#include <random>

#include "cloud/client/PairingService.h"
#include "cloud/tests/CloudFixture.h"

namespace Kavrel::Orvo {
namespace {

using CloudSyncTest = CloudFixture;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

TEST_F(CloudSyncTest, UploadsOldAndNewFilesOfTheWatchedKindsOnce) {
  Write("Measurements/old.pdf", "old");
  Write("Measurements/picture.png", "wrong folder");
  Write("Measurements/damaged.zip", "no archive");
  Write("Media/DSC_1.JPG", "camera");
  QDir(Folder.path()).mkpath("Media/below");
  Write("Media/below/deep.png", "too deep");
  Server.North.Files = {{.Name = "odd.pdf", .Content = "odd", .Hash = "%%%"}, {"known.pdf", "known"}};
  Write("Measurements/same content.pdf", "known");
  Write("Measurements/odd.pdf", "same name");
  Pair(Server.North);
  Settle();
  Write("Media/Lüfter.jpeg", "new");
  Write("Measurements/empty.xlsx", "");
  Settle();
  Server.DropConnections();
  Settle();
  EXPECT_THAT(Contents(Server.North), ElementsAre("DSC_1.JPG=camera", "Lüfter.jpeg=new",
                                                  "empty.xlsx=", "known.pdf=known", "odd.pdf=odd", "old.pdf=old"));

  QJsonObject const& picture =
      std::ranges::find(Server.North.Files, QString("Lüfter.jpeg"), &CloudServer::File::Name)->Request;
  EXPECT_EQ(picture["ApplicationType"].toString(), "Image");
  EXPECT_EQ(picture["FilePath"].toString(), Folder.filePath("Media/Lüfter.jpeg"));
  EXPECT_EQ(picture["Tags"].toObject(), (QJsonObject{{"Category", "Image"}}));
  EXPECT_TRUE(QDateTime::fromString(picture["CreateDate"].toString(), Qt::ISODate).isValid());
  std::string const head = Server.HttpRequests.at(1).Head.toLower().toStdString();
  EXPECT_THAT(head, HasSubstr("x-file: " + Server.North.Files[2].Id.toStdString()));
  EXPECT_THAT(head, Not(HasSubstr("accept:")));
  EXPECT_THAT(head, Not(HasSubstr("content-type:")));
}

TEST_F(CloudSyncTest, TheNewestFileIsFirstAndTheLogNamesEachOnce) {
  int daysOld = 3;
  for (char const* const name : {"Measurements/3.pdf", "Media/2.png", "Measurements/1.pdf", "Media/0.png"}) {
    Write(name, name);
    QFile file(Folder.filePath(name));
    ASSERT_TRUE(file.open(QFile::ReadWrite) &&
                file.setFileTime(QDateTime::currentDateTime().addDays(-daysOld--), QFileDevice::FileModificationTime));
  }
  Pair(Server.North);
  for (int connection = 0; connection < 3; ++connection) {
    Settle();
    Server.DropConnections();
    Until([&] { return !Cloud->IsUpToDate(); }, "the loss");
  }
  QStringList names;
  for (auto const& file : Server.North.Files) names << file.Name;
  EXPECT_EQ(names, (QStringList{"0.png", "1.pdf", "2.png", "3.pdf"}));
  int lines = 0;
  for (LogLevel const level : {LogLevel::Info, LogLevel::Warn, LogLevel::Error}) {
    for (LogLine const& line : Log::GetLog(level)) lines += line.Text.contains("1.pdf");
  }
  EXPECT_EQ(lines, 1);
}

TEST_F(CloudSyncTest, AFileFromBeforeTheConnectionKnowsItsMeasurement) {
  Storage.Origins().Note(Folder.filePath("Media/a.png"), "7");
  Write("Media/a.png", "A");
  Pair(Server.North);
  Settle();
  ASSERT_EQ(Server.North.Files.size(), 1);
  EXPECT_EQ(Server.North.Files[0].Request["Tags"].toObject(),
            (QJsonObject{{"MeasurementId", "7"}, {"Category", "Image"}}));
}

TEST_F(CloudSyncTest, TheCameraFolderIsWatchedOnlyOnOurDisplayUnits) {
  auto const restore = qScopeGuard([before = qgetenv("XDG_CONFIG_HOME")] { qputenv("XDG_CONFIG_HOME", before); });
  qputenv("XDG_CONFIG_HOME", Folder.path().toUtf8());
  Write("user-dirs.dirs", "XDG_PICTURES_DIR=\"" + Folder.filePath("Camera").toUtf8() + "\"\n");
  ASSERT_EQ(Storage.GetPath(Location::DCIMCamera), Folder.filePath("Camera"));
  Pair(Server.North);
  Settle();
  EXPECT_FALSE(QFile::exists(Folder.filePath("Camera")));
  Host.SystemProperties["ro.product.device"] = "rq17";
  Restart();
  Settle();
  Write("Camera/a.jpg", "A");
  Settle();
  EXPECT_THAT(Contents(Server.North), ElementsAre("a.jpg=A"));
}

TEST_F(CloudSyncTest, WaitsForAFileThatIsBeingWritten) {
  QFile early(Folder.filePath("Media/early.png")), late(Folder.filePath("Media/late.png"));
  auto const begin = [](QFile& file) { return file.open(QFile::WriteOnly) && file.write("half") && file.flush(); };
  ASSERT_TRUE(begin(early));
  Pair(Server.North);
  Until([&] { return Cloud->ConnectionStatus() == Cirrane::ConnectionStatus::Authorized; }, "the authorisation");
  ASSERT_TRUE(begin(late));
  Write("Media/other.png", "other");
  Until([&] { return Contents(Server.North).contains("other.png=other"); }, "the other file");
  for (QFile* const file : {&early, &late}) {
    file->write(file == &early ? " one" : " two");
    file->close();
  }
  Settle();
  EXPECT_THAT(Contents(Server.North), ElementsAre("early.png=half one", "late.png=half two", "other.png=other"));
}

TEST(CloudDropTest, EveryFileArrivesOnceWhereverTheConnectionBreaks) {
  for (int step = 1;; ++step) {
    SCOPED_TRACE(step);
    CloudRig rig;
    rig.Server.DropAt = step;
    rig.Write("Measurements/a.pdf", "A");
    rig.Write("Media/b.png", "B");
    rig.Pair(rig.Server.North);
    rig.Settle();
    rig.Settle();
    ASSERT_THAT(rig.Contents(rig.Server.North), ElementsAre("a.pdf=A", "b.png=B"));
    EXPECT_EQ(rig.Read("Measurements/a.pdf"), "A");
    if (rig.Server.Steps < step) {
      EXPECT_GT(step, 20);
      break;
    }
    rig.Restart();
    rig.Settle();  // the stored token is still the valid one
  }
}

// The application that the next test starts and kills.
TEST_F(CloudSyncTest, DISABLED_RunUntilKilled) {
  QString const folder = qEnvironmentVariable("CLOUD_TEST_FOLDER");
  ASSERT_NE(folder, "");
  ConfigManager config(folder);
  KeyFileEncryptionService encryption(folder + "/key");
  Orvo::Storage const storage(folder, Settings, Host);
  CirraneFacade cloud(Frames, Background, config, encryption, storage, Host);
  cloud.StartAsync(false);
  Until([] { return false; }, "the kill");
}

TEST_F(CloudSyncTest, AnUploadCutByTheEndOfTheApplicationIsRepeated) {
  QByteArray const content = QByteArray("0123456789").repeated(800'000);
  Write("Measurements/large.pdf", content);
  bool isStuck = false;
  Server.Intercept = [&](auto const& request) { return (isStuck = request.Head.startsWith("PUT")) ? "hang" : ""; };
  Cloud->Tokens.SetRefreshToken({Server.NewRefreshToken(Server.North), "Refresh", Server.TokenUrl});
  QTemporaryDir const leftovers;
  QProcess application;
  application.start("env", {"CLOUD_TEST_FOLDER=" + Folder.path(), "TMPDIR=" + leftovers.path(),
                            QCoreApplication::applicationFilePath(), "--gtest_also_run_disabled_tests",
                            "--gtest_filter=*RunUntilKilled"});
  Until([&] { return isStuck; }, "the upload");
  application.kill();
  ASSERT_TRUE(application.waitForFinished(60'000));

  Restart();
  Until([&] { return Server.HttpRequests.size() >= 4; }, "the second upload");
  Restart();  // an orderly end does not wait for the answer either
  Server.Intercept = nullptr;
  Settle();
  ASSERT_EQ(Server.North.Files.size(), 1);
  EXPECT_TRUE(Server.North.Files[0].Content == content);
  EXPECT_TRUE(Read("Measurements/large.pdf") == content);
}

TEST_F(CloudSyncTest, FailuresAreRetriedAndKeepThePairing) {
  QByteArrayList failures{CloudServer::HttpAnswer("500 Oops"), CloudServer::HttpAnswer("200 OK", "null"),
                          CloudServer::HttpAnswer("200 OK", "<html>"), CloudServer::HttpAnswer("401 No")};
  // Then access is given, and both uploads fail.
  failures << QByteArray() << CloudServer::HttpAnswer("503 Busy") << CloudServer::HttpAnswer("403 Forbidden");
  Server.Intercept = [&](auto const&) { return failures.isEmpty() ? QByteArray() : failures.takeFirst(); };
  Write("Measurements/a.pdf", "A");
  Write("Measurements/b.pdf", "B");
  Server.IsReachable = false;
  Pair(Server.North);
  Until([&] { return !Cloud->IsConnecting(); }, "the first attempt");
  EXPECT_EQ(Cloud->ConnectionStatus(), Cirrane::ConnectionStatus::NotConnected);
  Server.IsReachable = true;
  Settle();
  EXPECT_THAT(Contents(Server.North), ElementsAre("a.pdf=A", "b.pdf=B"));

  Server.EndAccess();
  Write("Measurements/c.pdf", "C");
  Until([&] { return Contents(Server.North).contains("c.pdf=C") && Cloud->Files().size() == 3; }, "new access");
}

TEST_F(CloudSyncTest, TheLogHasTheServicesOwnErrors) {
  auto const logs = [](char const* text) {
    return std::ranges::any_of(Log::GetLog(LogLevel::Error),
                               [&](LogLine const& line) { return line.Text.contains(text); });
  };
  Server.Intercept = [](auto const& request) {
    return CloudServer::HttpAnswer("400 Bad Request", R"({"error":"RefreshTokenRevoked"})" + request.Body);
  };
  Pair(Server.North);
  Until(
      [&] { return logs(R"(OAuthError: 400 Bad Request. {"error":"RefreshTokenRevoked"}{"refresh_token":"...")"); },
      "the token endpoint's error");
  Server.Intercept = nullptr;
  Server.Refuse = [](QString const& method, auto const&) {
    return method.startsWith("auth") ? "system.accessDenied" : "";
  };
  Until([&] { return logs(R"(denied. system.accessDenied: Refused: {"Authorization":"Bearer ..."})"); },
        "the service's error");
}

// Each refusal looks as if access had ended, and is followed by a new authorisation.
TEST_F(CloudSyncTest, AFileThatIsAlwaysRefusedStopsNothingElse) {
  Server.Refuse = [](QString const&, QJsonObject const& parameters) {
    return parameters["Name"].toString() == "a.pdf" ? "system.accessDenied" : "";
  };
  Write("Measurements/a.pdf", "A");
  Pair(Server.North);
  for (int i = 0; i < 4; ++i) {
    Until([&] { return Server.Methods.filter(".files.new").size() > 2 * i; }, "the next attempt");
    Write(QString("Measurements/%1.pdf").arg(i), QByteArray::number(i));
    Until([&] { return Contents(Server.North).contains(QString("%1.pdf=%1").arg(i)); }, "the other file");
  }
  Until([&] { return Cloud->Files().size() == 4; }, "the list");
}

TEST_F(CloudSyncTest, AnUploadIsFinishedBeforeAccessIsAskedForAgain) {
  Server.Intercept = [](auto const& request) { return request.Head.startsWith("PUT") ? "late" : ""; };
  Write("Measurements/large.pdf", "L");
  Pair(Server.North);
  Until([&] { return Server.LateAnswers.size() == 1; }, "the upload");
  Server.EndAccess();
  // Time enough for a new authorisation.
  for (int i = 0; i < 50; ++i) EXPECT_FALSE(Download(CloudServer::NewId(), "Measurements/other.pdf"));
  EXPECT_EQ(Server.LateAnswers.size(), 1);
  Server.Intercept = nullptr;
  Server.LateAnswers[0]();
  Until([&] { return Cloud->Files().size() == 1 && Cloud->IsUpToDate(); }, "new access");
  EXPECT_THAT(Contents(Server.North), ElementsAre("large.pdf=L"));
}

TEST_F(CloudSyncTest, AFileThatIsLateWhileTheListLoadsFollows) {
  auto& files = Server.North.Files;
  while (files.size() < 60) files.push_back({QString::number(files.size()), "x"});
  // The last one is on two pages.
  for (int const late : {3, 50}) Server.Late << "v1.clients." + Server.North.Id + ".files." + files[late].Id;
  Pair(Server.North);
  Settle();
  EXPECT_EQ(Cloud->Files().size(), 58);
  Server.Late.clear();
  Until([&] { return Cloud->Files().size() == 60; }, "the late files");
}

TEST_F(CloudSyncTest, AnUnansweredQuestionDoesNotEndThePairing) {
  QStringList codes;
  int questions = 0;
  Server.Refuse = [&](QString const& method, QJsonObject const&) {
    return method.endsWith(".token") && ++questions == 2 ? "system.timeout" : "";
  };
  Cloud->StartAsync(true);
  Until([&] { return Cloud->ConnectionStatus() == Cirrane::ConnectionStatus::Connected; }, "the connection");
  Cirrane::PairingService& pairing = *Cloud->PairingService();
  auto const shown = pairing.PairingInfoReceived.Subscribe([&](auto const& info) { codes << info.UserCode; });
  pairing.StartPairingAsync();
  Until([&] { return questions == 3; }, "the third question");
  Server.Confirm(codes.first(), Server.North);
  Until([&] { return Cloud->IsPaired(); }, "the pairing");
  EXPECT_EQ(codes.size(), 1);
}

TEST_F(CloudSyncTest, ARevokedTokenUnpairsAndTheFilesFollowToTheNextAccount) {
  Write("Measurements/a.pdf", "A");
  Server.North.Files = {{"north.pdf", "N"}};
  Pair(Server.North);
  Settle();
  Server.North.Organization = "North works";
  Server.Publish();
  Until([&] { return Cloud->Organization.Name == "North works"; }, "the new name");

  Server.RevokeTokens();
  Server.DropConnections();
  Until([&] { return !Cloud->IsPaired() && Cloud->ConnectionStatus() == Cirrane::ConnectionStatus::Connected; },
        "the reset");
  EXPECT_THAT(Cloud->Files(), IsEmpty());
  EXPECT_EQ(Cloud->Organization.Name, "");
  EXPECT_FALSE(QFile::exists(Folder.filePath("RefreshToken.dat")));
  Write("Measurements/b.pdf", "B");
  Pair(Server.South);
  Settle();
  EXPECT_THAT(Contents(Server.South), ElementsAre("a.pdf=A", "b.pdf=B"));
  EXPECT_THAT(Contents(Server.North), ElementsAre("a.pdf=A", "north.pdf=N"));
  EXPECT_EQ(Cloud->Files().size(), 2);
  EXPECT_EQ(Cloud->Organization.Name, "South yard");
}

TEST_F(CloudSyncTest, APairingIsReportedAsEndedOnceAndOnlyWhenTheServiceEndsIt) {
  auto const isUnpaired = [this] { return !Cloud->IsPaired(); };
  std::function<void()> const ways[] = {[this] { Server.DropConnections(); }, [this] { Server.EndAccess(); },
                                        [this] { Server.DeleteResources(); },
                                        [this] {
                                          Server.Refuse = [](auto const&...) { return "system.accessDenied"; };
                                          Write("Measurements/refused.pdf", "R");
                                        }};
  for (auto const& end : ways) {
    SCOPED_TRACE(&end - ways);
    Pair(Server.North);
    Settle();
    // A company's filter answers for a while.
    Server.Intercept = [](auto const&) {
      return CloudServer::HttpAnswer("403 Forbidden\r\nContent-Type: text/html", "<html>Blocked</html>");
    };
    Server.DropConnections();
    std::size_t const requests = Server.HttpRequests.size();
    Until([&] { return Server.HttpRequests.size() > requests + 1; }, "the second refusal");
    Server.Intercept = nullptr;
    Settle();
    EXPECT_FALSE(Cloud->TakePairingEnd());

    Server.RevokeTokens();
    end();
    Until(isUnpaired, "the end");
    Server.Refuse = nullptr;
    Restart();
    EXPECT_TRUE(Cloud->TakePairingEnd());
    Restart();
    EXPECT_FALSE(Cloud->TakePairingEnd());
  }
  // The user does not need to be told what he has done himself.
  Pair(Server.North);
  Server.RevokeTokens();
  Until(isUnpaired, "the end");
  Pair(Server.South);
  Cloud->Unpair();
  EXPECT_FALSE(Cloud->TakePairingEnd());
}

TEST_F(CloudSyncTest, TheListFollowsTheServerOverManyPages) {
  auto& files = Server.North.Files;
  int count = 0;
  while (count < 500) files.push_back({QString::number(count++), "x"});
  auto const isEqual = [&] {
    return std::ranges::equal(Cloud->Files(), files, [](auto const& listed, auto const& stored) {
      return listed.Id == QUuid(stored.Id) && listed.Name == stored.Name;
    });
  };
  Pair(Server.North);
  Settle();
  EXPECT_TRUE(isEqual());
  EXPECT_EQ(Server.Methods.filter("files?").size(), 11);
  EXPECT_EQ(Server.Methods.filter("files?").last(),
            "subscribe.v1.clients." + Server.North.Id + ".files?offset=500&limit=51");
  EXPECT_EQ(Cloud->Files()[0].CreateDate.toUTC().toString("yyyy-MM-dd HH:mm:ss"), "2024-02-29 14:07:09");

  std::mt19937 random(1);
  // Removed and added files of each round; some fill more than the spare page.
  for (auto [removed, added] : {std::pair(1, 0), {0, 1}, {7, 9}, {0, 170}, {300, 3}, {2, 60}}) {
    while (removed-- > 0) files.erase(files.begin() + random() % files.size());
    while (added-- > 0) files.insert(files.begin() + random() % files.size(), {QString::number(count++), "x"});
    files[50].Name += " renamed";
    if (count == 510) Server.DropConnections();
    Server.Publish();
    Until(isEqual, "the same list");
  }
}

TEST_F(CloudSyncTest, WhatACutDownloadHasLeftIsRemovedAtTheStart) {
  QDir(Folder.path()).mkpath("Media/.download-a1B2c3");
  Write("Media/.download-a1B2c3/file.123456.part", "half");
  Write("Media/whole.png", "whole");
  Orvo::Storage const again(Folder.path(), Settings, Host);
  EXPECT_THAT(QDir(Folder.filePath("Media")).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
              ElementsAre("whole.png"));
}

TEST_F(CloudSyncTest, ADownloadReplacesAFileOnlyWhenWholeAndIsNotUploaded) {
  Server.North.Files = {{.Name = "a.pdf", .Content = QByteArray(5000, 'c'), .Hash = "unknown"}};
  QString const id = Server.North.Files[0].Id;
  EXPECT_FALSE(Download(id, "Measurements/b.pdf"));
  Write("Measurements/a.pdf", "local");
  Pair(Server.North);
  Settle();
  EXPECT_FALSE(Download(id, "Measurements/../Settings.dat"));
  EXPECT_FALSE(Download(CloudServer::NewId(), "Measurements/a.pdf"));
  for (int step = 1; step <= 4; ++step) {
    Server.DropAt = Server.Steps + step;
    // Qt repeats a request that got no answer at all.
    if (Download(id, "Measurements/a.pdf")) {
      EXPECT_EQ(step, 3);
      Write("Measurements/a.pdf", "local");
    }
    EXPECT_EQ(Read("Measurements/a.pdf"), "local") << step;
    Settle();
  }
  EXPECT_THAT(QDir(Folder.filePath("Measurements")).entryList(QDir::Files), ElementsAre("a.pdf"));

  EXPECT_TRUE(Download(id, "Measurements/a.pdf"));
  EXPECT_EQ(Read("Measurements/a.pdf"), QByteArray(5000, 'c'));
  EXPECT_EQ(QFileInfo(Folder.filePath("Measurements/a.pdf")).lastModified().toUTC().date(), QDate(2024, 2, 29));
  EXPECT_TRUE(Download(id, "Measurements/b.pdf"));
  Settle();
  EXPECT_EQ(Server.North.Files.size(), 1);
  Write("Measurements/b.pdf", "mine");
  Settle();
  EXPECT_EQ(Contents(Server.North).last(), "b.pdf=mine");
}

}  // namespace
}  // namespace Kavrel::Orvo

#include "updates/releases/AppCenterUpdateManager.h"

#include <QDir>

#include "platform/Files.h"
#include "testing/HttpsServer.h"
#include "updates/tests/UpdatesFixture.h"

namespace Kavrel::Orvo {
namespace {

class AppCenterUpdateManagerTest : public UpdatesFixture {
 protected:
  AppCenterUpdateManagerTest() {
    Service.Answer = Elsewhere.Answer = [this](HttpsServer::Request const& request) {
      return Responses.value(request.Head.section(' ', 1, 1).toLatin1(), "HTTP/1.1 404 X\r\nContent-Length: 0\r\n\r\n");
    };
  }

  static QByteArray Ok(QByteArray const& body) {
    return "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " + QByteArray::number(body.size()) + "\r\n\r\n" +
           body;
  }
  static QByteArray Redirect(QString const& address) {
    return "HTTP/1.1 302 X\r\nConnection: close\r\nLocation: " + address.toLatin1() + "\r\nContent-Length: 0\r\n\r\n";
  }
  // Puts release "1.<id>" at the top of the list; its file has five bytes.
  void Publish(int id, QString const& address) {
    Entries.prepend(QString(R"({"id":%1,"short_version":"1.%1"})").arg(id).toLatin1());
    Responses[List] = Ok('[' + Entries.join(',') + ']');
    Responses[List + '/' + QByteArray::number(id)] = Ok(R"({"size":5,"install_url":")" + address.toLatin1() + "\"}");
  }
  void Refresh() {
    Manager.DoUpdate();
    Until([&] { return !Manager.IsRefreshing(); });
  }
  QString Download(OnlineUpdate& release) {
    Manager.Download(release);
    Until([&] { return release.State() != OnlineUpdateState::Downloading; });
    return EnumName(release.State());
  }

  HttpsServer Service, Elsewhere;
  QByteArray const List = "/v0.1/apps/Kavrel/OrvoRud/releases";
  QHash<QByteArray, QByteArray> Responses{{"/file", Ok("12345")}};
  QByteArrayList Entries;
  bool IsOnline = true;
  QString const Cache = Folder.filePath("cache");
  AppCenterUpdateManager Manager{
      Frames, Background, Host, {Service.Address, "c0ffee", Cache, [this] { return IsOnline; }}};
  std::vector<OnlineUpdate*> Releases;
  Subscription const Listed = Manager.UpdatesAvailable.Subscribe([this](auto const& list) { Releases = list; });
};

TEST_F(AppCenterUpdateManagerTest, ListsTheNewestReleasesWhileThereIsANetwork) {
  for (int id = 1; id <= 40; ++id) Publish(id, Service.Address + "/file");
  Responses.remove(List + "/39");
  IsOnline = false;
  Refresh();
  EXPECT_TRUE(Service.Requests.empty());
  IsOnline = true;
  Refresh();
  ASSERT_EQ(Releases.size(), 31u);
  EXPECT_EQ(Releases[0]->Name, "1.40");
  EXPECT_EQ(Download(*Releases[1]), "Unavailable");
  EXPECT_EQ(Releases[30]->State(), OnlineUpdateState::Offline);

  Responses[List] = Ok("{}");
  Releases.clear();
  Refresh();
  EXPECT_TRUE(Releases.empty());
}

TEST_F(AppCenterUpdateManagerTest, AnOldDownloadDoesNotPassForANewRelease) {
  Publish(1, Service.Address + "/file");
  Refresh();
  OnlineUpdate& first = *Releases.at(0);
  EXPECT_EQ(Download(first), "Available");
  EXPECT_EQ(ReadFile(first.FilePath, 100), "12345");
  Publish(2, Service.Address + "/file");
  Refresh();
  EXPECT_EQ(Releases.at(0)->State(), OnlineUpdateState::Offline);
  EXPECT_EQ(Releases.at(1), &first);
  EXPECT_EQ(first.State(), OnlineUpdateState::Available);
}

TEST_F(AppCenterUpdateManagerTest, TheTokenGoesToTheConfiguredServerOnly) {
  Responses["/moved"] = Redirect(Elsewhere.Address + "/file");
  Publish(1, Elsewhere.Address + "/file");
  Publish(2, Service.Address + "/moved");
  Refresh();
  for (OnlineUpdate* const release : Releases) EXPECT_EQ(Download(*release), "Available");
  ASSERT_EQ(Elsewhere.Requests.size(), 2u);
  for (auto const& request : Elsewhere.Requests) EXPECT_FALSE(request.Head.contains("c0ffee"));
  for (auto const& request : Service.Requests)
    EXPECT_TRUE(request.Head.contains("X-API-Token: c0ffee\r\n", Qt::CaseInsensitive));
}

TEST_F(AppCenterUpdateManagerTest, AFailedDownloadLeavesNoFileAndCanBeRepeated) {
  Publish(1, Service.Address + "/file");
  Refresh();
  int failures = 0;
  Subscription const counting = Manager.DownloadFailed.Subscribe([&](OnlineUpdate&) { ++failures; });
  WriteFile(Folder.filePath("local"), "12345");
  for (QByteArray const& response : {Ok("1234"), Ok("123456"), Ok("12345").chopped(1), Redirect("/file"),
                                     Redirect("/missing"), Redirect("file://" + Folder.filePath("local"))}) {
    Responses["/file"] = response;
    EXPECT_EQ(Download(*Releases.at(0)), "Offline") << response.data();
    EXPECT_TRUE(QDir(Cache).isEmpty());
  }
  EXPECT_EQ(failures, 6);
  Responses["/file"] = Ok("12345");
  EXPECT_EQ(Download(*Releases.at(0)), "Available");
}

TEST_F(AppCenterUpdateManagerTest, AReleaseIdCannotLeaveTheCacheFolder) {
  Responses[List] = Ok(R"([{"id":"../x","short_version":"1.0"}])");
  Responses[List + "/..%2Fx"] = Ok(R"({"size":"5","install_url":")" + Service.Address.toLatin1() + "/file\"}");
  Refresh();
  EXPECT_EQ(Download(*Releases.at(0)), "Available");
  EXPECT_EQ(QDir(Cache).entryList(QDir::Files | QDir::Hidden).size(), 1);
}

}  // namespace
}  // namespace Kavrel::Orvo

#include "cloud/client/OauthClient.h"
#include "cloud/client/ResourceIdProcessor.h"
#include "cloud/client/StorageClient.h"
#include "cloud/res/ResCache.h"
#include "cloud/tests/CloudFixture.h"
#include "testing/FullDisk.h"
#include "testing/Fuzz.h"
#include "testing/HttpsServer.h"

namespace Kavrel::Orvo::Cirrane {
namespace {

class CloudSafetyTest : public CloudFixture {
 protected:
  // Returns the text of its exception.
  std::string Await(Routine routine) {
    std::optional<std::string> error;
    Routines routines(Frames);
    routines.Start(Catch(std::move(routine), error));
    Until([&] { return error.has_value(); }, "the routine");
    return *error;
  }
  static Routine Catch(Routine routine, std::optional<std::string>& error) {
    try {
      co_await routine;
      error = "";
    } catch (std::exception const& exception) {
      error = exception.what();
    }
  }
  QUrl Endpoint{Server.Endpoint()};
  Result Exchange(QString const& url) {
    AccessToken token;
    Result result;
    Await(GetAccessTokenAsync(Endpoint, "app", {"T", "", url}, token, result));
    return result;
  }
};

TEST_F(CloudSafetyTest, SendsNothingUnlessPairedOrAskedAndSetUp) {
  EXPECT_EQ(Cloud->PairingService(), nullptr);
  for (char const* const endpoint : {"", "ws://cloud.example/api", "https://cloud.example"}) {
    Config.SaveConfig("cloud.endpoint", endpoint);
    Pair(Server.North);
    Cloud->StartAsync(true);
    EXPECT_FALSE(Cloud->IsSetUp()) << endpoint;
    EXPECT_EQ(Cloud->PairingService(), nullptr);
  }
  Config.SaveConfig("cloud.test_endpoint", "wss://test.example\n");
  Cloud->Environment.SetUseTestEnvironment(true);
  Config.WaitForDisk();
  ConfigManager again(Folder.path());
  EXPECT_EQ(CirraneEnvironment(again).GetApiEndpoint(), QUrl("wss://test.example"));
  EXPECT_EQ(CirraneEnvironment(again).GetAppClientId(), "Vq7nRb3ZxTe5Mk1Lw9Pc4Hy6Ds2Gf8Ja");
}

TEST_F(CloudSafetyTest, PlainAddressesAreRefusedBeyondLoopback) {
  for (char const* const url : {"http://cloud.example/t", "http://127.0.0.1.example/t", "http://127.0.0.1@10.0.0.1/t",
                                "file:///etc/passwd", "ftp://127.0.0.1/t", "/token"}) {
    EXPECT_EQ(Exchange(url).ErrorMessage, "The address is not an https address") << url;
    EXPECT_EQ(Await(DownloadFileAsync(Background, Endpoint, QUrl(url), Folder.filePath("x"), true)),
              "The address is not an https address");
  }
  // 0.0.0.0 reaches this machine, but is no loopback address.
  Server.North.Files = {{"a", "content"}};
  QString const path = "/files/" + Server.North.Files[0].Id + "?signature=" + CloudServer::Secret;
  for (QString const host : {"0.0.0.0", "127.0.0.1"}) {
    QByteArray const redirect =
        "307 Moved\r\nLocation: " + (Server.Address().replace("127.0.0.1", host) + path).toUtf8();
    Server.Intercept = [&](auto const& request) {
      return request.Head.contains(" /moved ") ? CloudServer::HttpAnswer(redirect) : QByteArray();
    };
    Await(DownloadFileAsync(Background, Endpoint, QUrl(Server.Address() + "/moved"), Folder.filePath("x"), true));
    EXPECT_EQ(QFile::exists(Folder.filePath("x")), host == "127.0.0.1");
    EXPECT_EQ(Exchange(Server.Address() + "/moved").ErrorMessage, "307 Moved. ");
  }
  EXPECT_EQ(Read("x"), "content");
  Write("x", "mine");
  EXPECT_NE(Await(DownloadFileAsync(Background, Endpoint, QUrl(Server.Address() + path), Folder.filePath("x"), false)), "");
  EXPECT_EQ(Read("x"), "mine");

  // The installation's own service is not on loopback: nothing else there may be reached.
  Endpoint = QUrl("wss://cloud.example/api");
  Server.HttpRequests.clear();
  EXPECT_EQ(Exchange(Server.TokenUrl).ErrorMessage, "The address is not an https address");
  EXPECT_NE(Await(DownloadFileAsync(Background, Endpoint, QUrl(Server.Address() + path), Folder.filePath("y"), true)),
            "");
  EXPECT_TRUE(Server.HttpRequests.empty());
  Endpoint = Server.Endpoint();

  Result result;
  FileUploadResource const upload{.FileId = {},
                                  .FileName = {},
                                  .UploadUrl = Server.Address(),
                                  .UploadHeaders = {{"A", "b\r\nC: d"}},
                                  .UploadMethod = "PUT"};
  EXPECT_EQ(Await(UploadFileAsync(Endpoint, upload, Folder.filePath("x"), result)), "The upload has an invalid method or header");
}

TEST_F(CloudSafetyTest, AWrongCertificateIsRefused) {
  for (bool const isTrusted : {false, true}) {
    HttpsServer tls(isTrusted);
    Exchange(tls.Address);
    Config.SaveConfig("cloud.endpoint", QString(tls.Address).replace("https", "wss"));
    Restart();
    Cloud->StartAsync(true);
    Until([&] { return !Cloud->IsConnecting(); }, "the attempt", 0);
    EXPECT_EQ(tls.Requests.size(), isTrusted ? 2 : 0);
    Cloud.reset();
  }
}

TEST_F(CloudSafetyTest, EndlessAnswersAreCutShort) {
  HttpsServer service;
  service.IsEndless = true;
  Write("x", "content");
  for (int const status : {200, 500}) {
    service.Status = status;
    EXPECT_EQ(Exchange(service.Address).ErrorType, ErrorType::OAuthError);
    EXPECT_LT(service.Sent, HttpsServer::Endless);
    Result result;
    FileUploadResource const upload{
        .FileId = {}, .FileName = {}, .UploadUrl = service.Address, .UploadHeaders = {}, .UploadMethod = "PUT"};
    std::string const error = Await(UploadFileAsync(Endpoint, upload, Folder.filePath("x"), result));
    EXPECT_TRUE(!error.empty() || !result.IsSuccess());
    EXPECT_LT(service.Sent, HttpsServer::Endless);
  }
  EXPECT_EQ(Await(DownloadFileAsync(Background, Endpoint, service.Address, Folder.filePath("y"), true)),
            "The download failed with status 500");
  EXPECT_LT(service.Sent, HttpsServer::Endless);
}

TEST_F(CloudSafetyTest, TokenAnswersBecomeResults) {
  std::tuple<char const*, char const*, std::optional<ErrorType>, char const*> const cases[] = {
      {"200 OK", R"({"access_token":"a"})", {}, ""},
      {"200 OK", "null", ErrorType::AccessTokenError, "The JSON Access Token payload was empty"},
      {"200 OK", "", ErrorType::AccessTokenError, "The JSON Access Token payload was empty"},
      {"200 OK", "{", ErrorType::OAuthError, "The answer is no JSON object"},
      {"400 Bad Request", "why", ErrorType::OAuthError, "400 Bad Request. why"},
      {"403 Forbidden", "", ErrorType::RefreshTokenRevokedOrExpired, "403 Forbidden. "}};
  for (auto const& [status, body, type, message] : cases) {
    Server.Intercept = [answer = CloudServer::HttpAnswer(status, body)](auto const&) { return answer; };
    Result const result = Exchange(Server.TokenUrl);
    EXPECT_EQ(result.ErrorType, type) << status << body;
    EXPECT_EQ(result.ErrorMessage, message);
  }
  EXPECT_EQ(Server.HttpRequests[0].Body, R"({"refresh_token":"T","client_id":"app","grant_type":"refresh_token"})");
  EXPECT_TRUE(Server.HttpRequests[0].Head.contains("Accept: application/json\r", Qt::CaseInsensitive));
}

// A company's filter opens the connection, and answers in the service's place.
TEST_F(CloudSafetyTest, APageIsNoAnswerOfTheService) {
  Write("x", "content");
  auto const upload = [&](char const* status, char const* page) {
    Server.Intercept = [answer = CloudServer::HttpAnswer(
                            QByteArray(status) + "\r\nContent-Type: text/html; charset=utf-8", page)](auto const&) {
      return answer;
    };
    Result result;
    FileUploadResource const target{
        .FileId = {}, .FileName = {}, .UploadUrl = Server.Address(), .UploadHeaders = {}, .UploadMethod = "PUT"};
    return Await(UploadFileAsync(Endpoint, target, Folder.filePath("x"), result)).empty() && result.IsSuccess();
  };
  for (char const* const status : {"200 OK", "403 Forbidden"}) {
    EXPECT_FALSE(upload(status, "<html>Blocked</html>"));
    EXPECT_EQ(Exchange(Server.TokenUrl).ErrorType, ErrorType::OAuthError) << status;
    EXPECT_NE(Await(DownloadFileAsync(Background, Endpoint, Server.Address(), Folder.filePath("x"), true)), "");
    EXPECT_EQ(Read("x"), "content");
  }
  // Some storage servers name the type of an empty answer, or add a page to 201.
  EXPECT_TRUE(upload("200 OK", ""));
  EXPECT_TRUE(upload("201 Created", "<html>Created</html>"));
}

TEST_F(CloudSafetyTest, APlainTokenIsReadAndStoredEncrypted) {
  Write("RefreshToken.dat", "<RefreshTokenDto><Token>" + Server.NewRefreshToken(Server.North).toUtf8() +
                                "</Token><TokenType>R</TokenType><TokenEndpoint>" + Server.TokenUrl.toUtf8() +
                                "</TokenEndpoint></RefreshTokenDto>");
  Restart();
  Config.WaitForDisk();
  EXPECT_FALSE(Read("RefreshToken.dat").contains(CloudServer::Secret));
  Restart();
  Settle();
  EXPECT_EQ(Cloud->Tokens.RefreshToken()->TokenType, "R");
}

TEST_F(CloudSafetyTest, ATokenThatCannotBeStoredStillPairsAndIsStoredLater) {
  QDir(Folder.path()).mkdir("RefreshToken.dat");
  Pair(Server.North);
  Settle();
  EXPECT_FALSE(Cloud->IsPairingStored());
  QDir(Folder.path()).rmdir("RefreshToken.dat");
  Until([&] { return Cloud->IsPairingStored(); }, "the second attempt");
  Restart();
  Settle();
}

TEST_F(CloudSafetyTest, ADownloadThatDoesNotFitOnTheDiskHarmsNothing) {
  Server.North.Files = {{"a.pdf", QByteArray(300'000, 'c')}};
  Write("Measurements/a.pdf", "local");
  Pair(Server.North);
  Settle();
  for (rlim_t const space : {100'000, 299'999}) {
    FullDisk const disk(space);
    EXPECT_FALSE(Download(Server.North.Files[0].Id, "Measurements/a.pdf")) << space;
  }
  EXPECT_EQ(Read("Measurements/a.pdf"), "local");
  EXPECT_EQ(QDir(Folder.filePath("Measurements")).entryList(QDir::Files), QStringList("a.pdf"));
}

void ReadResFrames(QByteArray const& lines) {
  ResCache cache;
  Subscription const reading = cache.ResourceChanged.Subscribe([&](QString const& rid) {
    FileInfoFromJson(cache.Model(rid).value_or(QJsonObject()));
    cache.Collection(rid);
  });
  for (QByteArray const& frame : lines.split('\n')) {
    if (auto const answer = cache.Read(frame)) FileUploadResource::FromJson(answer->value("result").toObject());
  }
}

FUZZ(ResFrames) { ReadResFrames(bytes.toByteArray()); }

TEST(RecordsTest, AClientRecordFollowsItsChanges) {
  PairingInfo client = PairingInfo::FromJson(QJsonObject{
      {"id", CloudServer::NewId()}, {"name", "Unit 4"}, {"orgId", CloudServer::NewId()}, {"isAssigned", true}});
  QUuid const id = client.Id;
  ApplyChange(client, {{"id", CloudServer::NewId()}, {"orgId", "none"}});
  EXPECT_EQ(client.Id, id);
  EXPECT_TRUE(client.OrganizationId.isNull());
  EXPECT_TRUE(client.IsAssigned && client.Name == "Unit 4");
}

TEST(ResourceIdProcessorTest, PutsIdsIntoPatterns) {
  using namespace ResourceIdProcessor;
  EXPECT_EQ(ReplaceParam(File, "7"), "clients.7.files.7");
  EXPECT_EQ(ReplaceParam("", "7"), "");
  EXPECT_EQ(ReplaceParams(File, {{"fileId", "7"}}), "clients.$clientId.files.7");
}

TEST(ResCacheTest, IgnoresEventsThatDoNotFit) {
  ResCache cache;
  cache.Read(R"({"id":1,"result":{"collections":{"c?a=1.5":[{"rid":"m"}]},"models":{"m":{"a":1,"b":{"data":[2]}}}}})");
  for (char const* const frame :
       {R"({"event":"c?a=1.5.remove","data":{"idx":1}})", R"({"event":"c?a=1.5.remove","data":{"idx":-1}})",
        R"({"event":"c?a=1.5.add","data":{"idx":2,"value":{"rid":"x"}}})", R"({"event":"m.remove","data":{"idx":0}})",
        R"({"event":"c?a=1.5.add","data":{"idx":1,"value":{"rid":"n"}}})", R"({"event":"."})", "[]", "",
        R"({"event":"m.change","data":{"values":{"a":{"action":"delete"}}}})"}) {
    EXPECT_FALSE(cache.Read(frame));
  }
  EXPECT_EQ(cache.Collection("c?a=1.5"), (QStringList{"m", "n"}));
  EXPECT_EQ(cache.Model("m"), (QJsonObject{{"a", QJsonValue::Null}, {"b", QJsonArray{2}}}));
}

}  // namespace
}  // namespace Kavrel::Orvo::Cirrane

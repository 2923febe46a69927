#include "cloud/tests/CloudFixture.h"
#include "gui/dialogs/popups/PopupStack.h"
#include "system/cloud/CirraneConnectionSettingsVM.h"

namespace Kavrel::Orvo {
namespace {

struct CloudPageRig : CloudRig {
  // The settings menu makes a new page each time it opens.
  void Open() {
    if (Page) Page->OnExit();
    Page.emplace(*Cloud, Frames, Popups);
    Page->OnEnter();
  }
  void WaitForCode() {
    Until([this] { return !Page->Code().isEmpty(); }, "a code", 0);
  }
  // The user enters every code that is shown.
  bool TryToPair() {
    if (!Page->Code().isEmpty()) Server.Confirm(Page->Code(), Server.North);
    return !Page->ClientName().isEmpty();
  }
  int Polls() const { return static_cast<int>(Server.Methods.count("call.v1.credentials.token")); }

  PopupStack Popups{Texts, Frames};
  std::optional<CirraneConnectionSettingsVM> Page;
};

class CloudPageTest : public testing::Test, public CloudPageRig {};

TEST_F(CloudPageTest, CountsDownAndReplacesACodeThatHasExpired) {
  Open();
  EXPECT_TRUE(Page->IsConnecting());
  WaitForCode();
  EXPECT_EQ(Page->Code(), "WDJB-4711");
  EXPECT_EQ(Page->CodeValidFor(), "05:00");
  Step(61.5);
  EXPECT_EQ(Page->CodeValidFor(), "03:58");
  Until([&] { return Page->Code() == "WDJB-4712"; }, "the next code");
  EXPECT_EQ(Page->CodeValidFor(), "05:00");
  EXPECT_LE(Polls(), 2 + 240 / 5);

  Server.IsReachable = false;
  Server.DropConnections();
  Until([&] { return !Page->IsConnected(); }, "the loss");
  EXPECT_EQ(Page->Code(), "");
  Server.IsReachable = true;
  Until([&] { return TryToPair(); }, "the pairing");
  EXPECT_EQ(Page->Code(), "");
  EXPECT_EQ(Page->OrganizationName(), "North plant");
  EXPECT_EQ(Page->Description(), "Paired");
}

TEST_F(CloudPageTest, AFailedPollClearsTheCodeAndStartsAgain) {
  Open();
  WaitForCode();
  Server.OnCall = [](QString const&) { throw CloudServer::Refusal{"system.internalError"}; };
  Until([&] { return Page->Code().isEmpty(); }, "the failure");
  Server.OnCall = nullptr;
  Until([&] { return TryToPair(); }, "the pairing");
}

TEST_F(CloudPageTest, KeepsATokenThatArrivesAfterThePageIsLeft) {
  Server.Confirm("WDJB-4711", Server.North);
  Server.OnCall = [&](QString const& method) {
    if (!method.endsWith("credentials.token")) return;
    Page->OnExit();
    Page.reset();
  };
  Open();
  Until([&] { return Cloud->IsPaired(); }, "the pairing");
  EXPECT_FALSE(Page);
}

TEST_F(CloudPageTest, SendsNothingAfterThePageIsLeft) {
  Open();
  WaitForCode();
  Until([&] { return Polls() == 1; }, "the first poll", 0);
  Page->OnExit();
  for (int i = 0; i < 100; ++i) Step(10);
  EXPECT_EQ(Server.Methods.size(), 3);
}

TEST(CloudPairingTest, SucceedsWhereverThePageIsLeftOrTheConnectionBreaks) {
  for (bool const drops : {false, true}) {
    for (int step = 1; step <= 24; ++step) {
      SCOPED_TRACE(step);
      CloudPageRig rig;
      if (drops) rig.Server.DropAt = step;
      rig.Open();
      rig.Until([&] { return rig.TryToPair() || rig.Server.Steps >= step; }, "the step");
      if (!drops) rig.Open();
      rig.Until([&] { return rig.TryToPair(); }, "the pairing");
      rig.Page->OnExit();
      rig.Page.reset();
      for (int i = 0; i < 5; ++i) rig.Step(10);
      EXPECT_TRUE(rig.Cloud->IsPaired());
    }
  }
}

}  // namespace
}  // namespace Kavrel::Orvo

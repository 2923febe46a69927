/*
 * Checks the simulated wifi manager and the predicates on supplicant states. The manager invents
 * networks as the frame loop steps, so the first test drives it with frames, while the second
 * steps no frame: connecting and disconnecting show their result as soon as the call returns. The
 * last test compares each predicate with a table over the states 0 to 12.
 */
#include "devices/demo/DemoWifiManager.h"
#include "foundation/wifi/SupplicantState.h"

#include <gtest/gtest.h>

using namespace Kavrel::Orvo;

namespace {

TEST(DemoWifiManager, SimulatesNetworksWhileEnabled) {
  ManualClock time;
  FrameLoop frames(time);
  DemoWifiManager wifi(frames);
  std::size_t added = 0;
  auto const subscription = wifi.NetworkAdded.Subscribe([&](WIFINetwork&) { ++added; });
  auto const run = [&](int count) {
    for (int i = 0; i < count; ++i) frames.Step();
  };
  run(1000);
  EXPECT_EQ(added, 0u);
  wifi.SetIsEnabled(true);
  run(1000);
  EXPECT_GT(added, 2u);
  // Enough frames to reach the limit; the exact count shows that the manager then stops adding.
  run(100'000);
  EXPECT_EQ(added, DemoWifiManager::MaxInventedNetworks);
  EXPECT_EQ(wifi.Networks().size(), added);
}

TEST(DemoWifiManager, ConnectsOneNetworkAtATime) {
  ManualClock const time;
  FrameLoop frames(time);
  DemoWifiManager wifi(frames);
  auto& hall = wifi.CreateNetwork("Hall", "secret", WifiSecurity::WEP);
  auto& office = wifi.CreateNetwork("Office", "", WifiSecurity::None);
  EXPECT_EQ(hall.State(), NetworkState::Locked);
  EXPECT_EQ(office.State(), NetworkState::Ok);
  EXPECT_EQ(wifi.State(), DetailedState::IDLE);
  EXPECT_FALSE(wifi.AnyConfiguredNetworks());

  wifi.Connect(office, "");
  EXPECT_TRUE(wifi.AnyConfiguredNetworks());
  wifi.Connect(hall, "secret");
  EXPECT_EQ(office.ConnectionState(), ConnectionState::Disconnected);
  // Office has already lost its connection to Hall, so disconnecting it must leave the current
  // network alone.
  wifi.Disconnect(office);
  EXPECT_EQ(wifi.CurrentNetwork(), &hall);
  EXPECT_EQ(wifi.State(), DetailedState::CONNECTED);
  wifi.DisableAll();
  EXPECT_EQ(hall.ConnectionState(), ConnectionState::Disconnected);
  EXPECT_EQ(wifi.State(), DetailedState::IDLE);
}

TEST(SupplicantState, TellsHowFarTheAdapterIs) {
  // Digit n of a string is the answer for state n: IsHandshakeState holds for 4 to 8, IsConnecting
  // also for 9.
  std::pair<bool (*)(SupplicantState), char const*> const cases[] = {{IsValidState, "1111111111100"},
                                                                     {IsHandshakeState, "0000111110000"},
                                                                     {IsConnecting, "0000111111000"},
                                                                     {IsDriverActive, "1011111111100"}};
  for (auto const& [isSo, expected] : cases) {
    std::string states;
    for (int state = 0; state <= 12; ++state) states += isSo(static_cast<SupplicantState>(state)) ? '1' : '0';
    EXPECT_EQ(states, expected);
  }
}

}  // namespace

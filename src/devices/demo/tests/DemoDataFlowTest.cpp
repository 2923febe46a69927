/*
 * Runs the demo devices behind the bus, the resource manager and the message proxy, and checks
 * what an application gets to see. The first test sends plain messages to list, connect, read and
 * write a device. The second puts a device manager on top and follows one slot through offsets, a
 * lost connection and its return. Answers come from other threads and are taken in while frames
 * are stepped, so the tests wait for conditions and do not expect results at once.
 */
#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/bus/manager/BusManager.h"
#include "devices/demo/DemoInterface.h"
#include "devices/services/detectors/DeviceUtils.h"
#include "devices/services/devices/DeviceSuperSystem.h"
#include "devices/services/functions/Operation.h"
#include "devices/services/functions/Psd.h"
#include "devices/services/resources/ResourceMgr.h"
#include "testing/WaitUntil.h"

using namespace Kavrel::Orvo;

namespace {

// The whole device side with its threads; the test plays the application. Its frame clock is stopped, so the devices do
// not move.
class DemoDataFlowTest : public testing::Test {
 protected:
  DemoDataFlowTest() {
    Busses.Start();
    Resources.Start();
    Demo.Start();
    Busses.AddInterface(Demo.ID(), Demo.Address());
  }
  ~DemoDataFlowTest() override {
    // Everything is shut down before the members are destroyed, beginning with the demo interface,
    // which was started last.
    Demo.ShutDown();
    Busses.Shutdown();
    Resources.Shutdown();
  }

  // Steps frames until the answer to the request is there.
  template <class Answer, class Request, class... Args>
  std::shared_ptr<Answer const> Ask(Args... args) {
    std::shared_ptr<Answer const> answer;
    // A flag of its own ends the wait, because an answer of another type leaves the pointer null.
    // The callback refers to these locals, so it must not run after the return.
    bool isDone = false;
    Proxy.SendRequest(std::make_shared<Request>(Proxy.AppId(), Proxy.GetNextSequenceNumber(), args...),
                      [&](MessagePtr const& message) {
                        answer = std::dynamic_pointer_cast<Answer const>(message);
                        isDone = true;
                      });
    WaitUntil([&] { return isDone; }, "the answer", [this] { Frames.Step(); });
    return answer;
  }

  // As the application's lists show the device.
  Resource Listed(std::int32_t serialNumber) {
    auto const list = Ask<ListR, List>();
    for (auto const& unit : list->Resources) {
      if (unit.SerialNumber == serialNumber) return unit;
    }
    return {};
  }
  void WaitForState(std::int32_t serialNumber, ResourceState state) {
    auto const value = [&] {
      auto const unit = Listed(serialNumber);
      auto const* found = unit.TryGetValue(Property::ConnectionState);
      // A device that is not listed yet, or has no state, gives -1, and the wait goes on.
      return found ? found->UnboxInt() : -1;
    };
    // No step is passed here, as each check asks for the list and so steps the frames itself.
    WaitUntil([&] { return value() == static_cast<int>(state); }, "the state");
  }

  // The order matters: later members are built from earlier ones, such as Settings from Frames and
  // Unit, and are destroyed before them.
  Clock Time;
  ManualClock FrameTime;
  QTemporaryDir Folder;
  ConfigManager Configuration{Folder.path()};
  InprocContext Context{Time};
  FrameLoop Frames{FrameTime};
  Host Unit;
  DemoSettings Settings{Frames, Unit};
  BusManager Busses{Context};
  ResourceMgr Resources{Context, Configuration};
  DemoInterface Demo{Context, Settings};
  MessageProxy Proxy{Frames, Context};
};

TEST_F(DemoDataFlowTest, TheApplicationReadsAndWritesASimulatedDevice) {
  WaitForState(11111, ResourceState::Available);
  auto const found = Listed(11111);
  EXPECT_EQ(found.TryGetValue(Property::UnitName)->UnboxString(), "DemoSPointDualAxis");
  EXPECT_EQ(found.UnitType(), UnitType::S);
  EXPECT_TRUE(found.IsDemo());

  // The first request only connects the device; nobody answers it.
  int answers = 0;
  // List answers are left out of the count, because WaitForState keeps asking for lists in the
  // meantime.
  auto const counted = Proxy.MessageReceived.Subscribe([&](MessagePtr const& m) { answers += !m->As<ListR>(); });
  QStringList const position{Property::Psd0X, Property::Psd0Y};
  Proxy.SendMessage(std::make_shared<Read>(Proxy.AppId(), Proxy.GetNextSequenceNumber(), 11111, position));
  WaitForState(11111, ResourceState::Connected);
  EXPECT_EQ(answers, 0);

  auto const values = Ask<ReadR, Read>(11111, position)->Values;
  EXPECT_NEAR(values.Get(Property::Psd0X)->UnboxDouble(), 5.5420276, 1e-7);
  EXPECT_NEAR(values.Get(Property::Psd0Y)->UnboxDouble(), -0.3945696, 1e-7);

  PropertyCollection const written{{"p.laser.enable", 1}, {"gain", 3}};
  // The answer names just the property that was accepted; the gain is missing from it.
  EXPECT_EQ((Ask<WriteR, Write>(11111, written)->Values), (PropertyCollection{{"p.laser.enable", 1}}));
  // Connecting one detector leaves its partner merely available.
  WaitForState(22222, ResourceState::Available);
}

TEST_F(DemoDataFlowTest, ASlotFollowsItsDevice) {
  UnitAndResolutionHandler const units;
  DeviceManager manager(Proxy, Configuration, Unit,
                        [&](Resource const& resource) { return DeviceUtils::CreateDevice(resource, Proxy, units); });
  DeviceSuperSystem system(manager, Proxy);
  auto const waitUntil = [this](auto const& condition) {
    WaitUntil(condition, "the unit", [this] {
      // Here the frame clock does advance, so the devices move and the values below need a
      // tolerance.
      FrameTime.Advance(0.005);
      Frames.Step();
    });
  };

  manager.Configure(DevicePriority::None, {{"S", {DetectorTypes::OrvoHol_S}}, {"M", {DetectorTypes::OrvoHol_M}}});
  system.StartMeasuring();
  auto& slot = *manager.Slots().front();
  // The selection is tried again at each step until the device can be selected.
  waitUntil([&] { return slot.Select(11111); });
  auto const value = [&] { return slot.Selected()->Function<Psd>()->X.Value().View; };
  // The view has the opposite sign of the raw reading in the test above. The tolerance of 1 still
  // tells the three targets apart, since -5.54, -2.77 and 0 lie 2.77 from each other. A NaN fails
  // the comparison, so the wait also covers the time before the first value.
  constexpr double Position = -5.54, Wandering = 1;  // mm; more with slow threads
  auto const waitFor = [&](double position) { waitUntil([&] { return std::abs(value() - position) < Wandering; }); };
  waitFor(Position);

  auto* const operation = slot.Selected()->Function<Operation>();
  operation->ZeroOffsets();
  waitFor(0);
  operation->ResetOffsets();
  waitFor(Position);
  operation->HalveOffsets();
  waitFor(Position / 2);
  // Undoes the halving, so that the last check can expect the full position again.
  operation->ResetOffsets();

  Settings.OutOfReach = 11111;
  waitUntil([&] { return slot.Selected()->State() == DetectorState::Offline; });
  EXPECT_TRUE(std::isnan(value()));
  // An endless connect time holds the device in the connecting state long enough to be seen. It is
  // set before the device comes back into reach, as the device could otherwise connect unnoticed.
  Settings.ConnectTime = INFINITY;
  // No simulated device has serial number 0, so all are in reach again.
  Settings.OutOfReach = 0;
  waitUntil([&] { return slot.Selected()->State() == DetectorState::Connecting; });
  Settings.ConnectTime = 0;
  // Waits for a value and not for the state, since the checks below need both.
  waitUntil([&] { return !std::isnan(value()); });
  EXPECT_EQ(slot.Selected()->State(), DetectorState::Connected);
  EXPECT_NEAR(value(), Position, Wandering);
}

}  // namespace

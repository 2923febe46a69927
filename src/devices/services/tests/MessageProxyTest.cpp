/*
 * Checks how messages of the application are sent, matched with their answers and handed to
 * subscribers. The first tests replace the link with a list of sent messages and a clock moved by
 * hand, so answers and timeouts come exactly when a test wants them. Another fills a real queue
 * and counts what each frame delivers. The last one runs the managers and a scripted link on their
 * threads and repeats start, read and shutdown.
 */
#include "devices/services/messages/MessageProxy.h"

#include <gmock/gmock.h>

#include <QTemporaryDir>

#include "devices/bus/manager/BusManager.h"
#include "devices/links/tests/ScriptedInterface.h"
#include "devices/services/resources/ResourceMgr.h"
#include "devices/services/tests/SentMessages.h"

using namespace Kavrel::Orvo;
using testing::ElementsAre;

namespace {

class MessageProxyTest : public testing::Test {
 protected:
  void Set(std::string const& name) {
    Proxy.SetProperty(7, QString::fromStdString(name), 1.0,
                      [=, this](bool isDone) { Done.push_back(name + (isDone ? " set" : " not set")); });
  }
  // Copies the id and sequence number of the sent request, by which the proxy finds the callback
  // that waits for it.
  void Answer(std::size_t request, PropertyCollection values) {
    auto reply = std::make_shared<WriteR>(Proxy.Sent[request]->Id, Proxy.Sent[request]->SequenceNumber);
    reply->Values = std::move(values);
    Proxy.Receive(reply);
  }

  ManualClock Time;
  FrameLoop Frames{Time};
  SentMessages Proxy{Frames};
  std::vector<std::string> Done;
};

TEST_F(MessageProxyTest, ReportsWhetherADeviceAcceptedAProperty) {
  for (auto const* name : {"taken", "refused", "missing", "lost"}) Set(name);
  // The sequence number fits request 0 but the id 99 does not, so nothing is reported.
  Proxy.Receive(std::make_shared<WriteR>(99, Proxy.Sent[0]->SequenceNumber));  // another party's answer
  Answer(1, {{"refused", "error"}});
  Answer(0, {{"taken", 1.0}});
  Answer(2, {});
  // Reports follow the order of the answers, not of the requests. An answer that lacks the
  // property counts as a failure.
  EXPECT_THAT(Done, ElementsAre("refused not set", "taken set", "missing not set"));

  Time.Advance(IMessageProxy::AnswerTimeout + 1);
  Frames.Step();
  EXPECT_THAT(Done, ElementsAre("refused not set", "taken set", "missing not set", "lost not set"));
  // The timeout has used up the callback, so a late answer reports nothing more.
  Answer(3, {{"lost", 1.0}});
  EXPECT_EQ(Done.size(), 4u);
}

TEST_F(MessageProxyTest, OtherHandlersRunAfterAnException) {
  int seen = 0;
  auto const failing = Proxy.MessageReceived.Subscribe([](auto const&) { throw std::runtime_error("not a number"); });
  auto const next = Proxy.MessageReceived.Subscribe([&](auto const&) { ++seen; });
  Set("value");
  Answer(0, {{"value", 1.0}});
  EXPECT_EQ(seen, 1);
  EXPECT_THAT(Done, ElementsAre("value set"));
}

TEST_F(MessageProxyTest, ASandboxReceivesItsOwnMessagesAndThoseForAll) {
  SandboxMessageProxy sandbox(Proxy);
  std::vector<int> seen;
  auto const messages = sandbox.MessageReceived.Subscribe([&](auto const& m) { seen.push_back(m->SequenceNumber); });
  Proxy.Receive(std::make_shared<List>(0, 1));
  Proxy.Receive(std::make_shared<List>(Proxy.AppId(), 2));
  Proxy.Receive(std::make_shared<List>(sandbox.AppId(), 3));
  // Id 0 reaches everyone, so 1 and 3 arrive while 2, meant for the outer proxy, does not.
  EXPECT_THAT(seen, ElementsAre(1, 3));
  sandbox.SendMessage(std::make_shared<List>(Proxy.AppId(), 1));
  sandbox.SendMessage(std::make_shared<List>(sandbox.AppId(), sandbox.GetNextSequenceNumber()));
  ASSERT_EQ(Proxy.Sent.size(), 1u);
  // Only the message with the sandbox's own id went out; the other one had sequence number 1.
  EXPECT_EQ(Proxy.Sent[0]->SequenceNumber, 47806);
}

TEST(MessageProxyQueueTest, ALateFrameDeliversTheMissedMessages) {
  ManualClock time;
  FrameLoop frames(time);
  InprocContext context(time);
  BlockingQueue requests;
  auto units = context.Bind(InprocConfig::ResourceManager, requests);
  MessageProxy proxy(frames, context);
  int seen = 0;
  auto const messages = proxy.MessageReceived.Subscribe([&](auto const&) { ++seen; });
  for (int i = 0; i < 10; ++i) units.Send(std::make_shared<List>(0, i));
  time.Advance(1.0 / FrameLoop::FramesPerSecond);
  frames.Step();
  EXPECT_EQ(seen, 1);
  time.Advance(0.1);
  frames.Step();
  // A frame takes as many messages as its time is worth: 0.1 s at sixty a second gives six, and 1
  // + 6 = 7. The long frame after it finds just three left.
  EXPECT_EQ(seen, 7);
  time.Advance(60);
  frames.Step();
  EXPECT_EQ(seen, 10);
}

// The whole path on its real threads: main thread, resource manager, bus manager, bus, link and back.
class DeviceSide {
 public:
  explicit DeviceSide(ConfigManager& configuration) : m_Resources(m_Context, configuration) {
    m_Busses.Start();
    m_Resources.Start();
    m_Interface.Start();
    m_Busses.AddInterface(m_Interface.ID(), m_Interface.Address());
  }
  ~DeviceSide() {
    // Stopped from the application's side towards the device, so the sender of requests ends
    // before those that serve it.
    m_Resources.Shutdown();
    m_Busses.Shutdown();
    m_Interface.ShutDown();
  }

  // Asks in every frame, as a poller does, until the device is connected and answers.
  double ReadValue() {
    double value = 0;
    auto const messages = m_Proxy.MessageReceived.Subscribe([&](MessagePtr const& message) {
      if (auto const* read = message->As<ReadR>()) value = read->Values.Get(Property::Psd0X)->UnboxDouble();
    });
    // Zero means that no value has come yet. After 300000 rounds of at least 100 microseconds, so
    // 30 s or more, it gives up and returns 0.
    for (int i = 0; i < 300000 && value == 0; ++i) {
      m_Proxy.SendMessage(std::make_shared<Read>(m_Proxy.AppId(), m_Proxy.GetNextSequenceNumber(),
                                                 ScriptedInterface::SerialNumber, QStringList{Property::Psd0X}));
      m_Frames.Step();
      std::this_thread::sleep_for(std::chrono::microseconds(100));
    }
    return value;
  }

 private:
  Clock m_Clock;
  // Declared before its users, so it is destroyed after them.
  InprocContext m_Context{m_Clock};
  FrameLoop m_Frames{m_Clock};
  ScriptedInterface m_Interface{m_Context};
  BusManager m_Busses{m_Context};
  ResourceMgr m_Resources;
  MessageProxy m_Proxy{m_Frames, m_Context};
};

TEST(DeviceSideTest, ReadsAValueAndShutsDownAHundredTimes) {
  QTemporaryDir const folder;
  ConfigManager configuration(folder.path());
  // The temporary is destroyed in each round, so all threads start and stop a hundred times with
  // the same configuration.
  for (int i = 0; i < 100; ++i) ASSERT_EQ(DeviceSide(configuration).ReadValue(), 1.5);
}

}  // namespace

#include <gtest/gtest.h>

#include <QQmlComponent>
#include <QQuickItem>
#include <QQuickWindow>
#include <QTemporaryDir>

#include "app/developer/DeveloperVM.h"
#include "foundation/AssetsManager.h"
#include "gui/framework/Frame.h"
#include "testing/MessageCatcher.h"
#include "testing/WaitUntil.h"

using namespace Kavrel::Orvo;

namespace {

// Records what is sent, and receives what the test provides.
struct ScriptedProxy : IMessageProxy {
  explicit ScriptedProxy(FrameLoop& frames) : IMessageProxy(frames, 7, 1) {}
  void SendMessage(MessagePtr message) override { Sent.push_back(std::move(message)); }
  using IMessageProxy::Receive;
  std::vector<MessagePtr> Sent;
};

class DeveloperTest : public testing::Test {
 protected:
  void Answer(std::int32_t serial, PropertyCollection values) {
    auto reply = std::make_shared<ReadR>(7, 1);
    reply->Target = serial;
    reply->Values = std::move(values);
    Proxy.Receive(reply);
  }

  QTemporaryDir Folder;
  ManualClock Time;
  FrameLoop Frames{Time};
  Host Unit;
  DemoSettings Demo{Frames, Unit};
  ScriptedProxy Proxy{Frames};
};

TEST_F(DeveloperTest, ThePanelReadsAndWritesOneProperty) {
  PropertyReadWrite panel(Proxy);
  panel.SetIsRepeating(true);
  for (int i = 0; i < 5; ++i) {
    Time.Advance(0.11);
    Frames.Step();
  }
  EXPECT_EQ(Proxy.Sent.size(), 5u);
  auto const* const read = Proxy.Sent.back()->As<Read>();
  ASSERT_TRUE(read);
  EXPECT_EQ(read->Target, 17181);
  EXPECT_EQ(read->Properties, QStringList("psd0.V.value"));
  panel.OnExit();

  Answer(11111, {{"psd0.V.value", 1.0}});
  Answer(17181, {{"psd1.V.value", 1.0}});
  EXPECT_EQ(panel.Value(), "");
  Answer(17181, {{"psd0.V.value", -0.98765}});
  EXPECT_EQ(panel.Value(), "-0.9877");
  Answer(17181, {{"psd0.V.value", 12}});
  EXPECT_EQ(panel.Type(), "Int32");

  panel.SetNewValue("x");
  panel.WriteCommand()->Execute();
  EXPECT_EQ(Proxy.Sent.size(), 5u);
  panel.SetNewValue("34");
  panel.WriteCommand()->Execute();
  ASSERT_EQ(Proxy.Sent.size(), 6u);
  EXPECT_EQ(Proxy.Sent.back()->As<Write>()->Values, (PropertyCollection{{"psd0.V.value", 34}}));
}

// A switch, a number and a list that stays empty, on the real page.
TEST_F(DeveloperTest, ThePageShowsAndChangesTheSimulation) {
  Lexicon lexicon(AssetsManager::Folder() + "/texts", "en-us");
  UnitAndResolutionHandler units;
  Frame frame(lexicon, units, Frames);
  QQmlEngine engine;
  frame.ProvideTo(engine);
  ConfigManager configuration(Folder.path());
  DeviceManager const devices(Proxy, configuration, Unit, {});
  DeveloperVM vm(Proxy, devices, Demo, nullptr);

  EXPECT_EQ(vm.LoggerS()->Text(), "");
  for (int i = 0; i < 2; ++i) {
    Time.Advance(0.26);
    Frames.Step();
  }
  EXPECT_TRUE(vm.LoggerS()->Text().startsWith("4 : S unit: PSDY -2.")) << vm.LoggerS()->Text().toStdString();
  auto const hasBoth = [&] {
    return vm.LoggerReqResp()->Text().contains("Answer") && vm.LoggerPubSub()->Text().contains("2 : Received : Hello");
  };
  WaitUntil(hasBoth, "the messages", [this] { Frames.Step(); });

  MessageCatcher messages;
  QQuickWindow window;
  window.resize(1280, 712);
  QQmlComponent component(&engine, QUrl("qrc:/qt/qml/Orvo/App/DeveloperPage.qml"));
  ASSERT_TRUE(component.isReady()) << component.errorString().toStdString();
  std::unique_ptr<QObject> const page(
      component.createWithInitialProperties({{"width", 1280}, {"height", 712}, {"vm", QVariant::fromValue(&vm)}}));
  qobject_cast<QQuickItem*>(page.get())->setParentItem(window.contentItem());
  window.show();
  window.grabWindow();
  EXPECT_EQ(messages.Lines(), QStringList());

  auto* const hit = qobject_cast<DeveloperValueVM*>(vm.DemoValues()->At(0));
  EXPECT_TRUE(hit->IsSwitch());
  hit->SetValue(0);
  EXPECT_FALSE(Demo.Hit);
}

}  // namespace

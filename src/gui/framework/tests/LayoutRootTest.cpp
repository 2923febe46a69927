#include <thread>

#include "foundation/Log.h"
#include "gui/framework/tests/FrameFixture.h"
#include "gui/framework/tests/LoggingVM.h"
#include "testing/WaitUntil.h"

namespace Kavrel::Orvo {
namespace {

class LayoutRootTest : public FrameFixture {
 protected:
  void Pass(double seconds) {
    for (double step = 0; step < seconds; step += 0.02) {
      m_Clock.Advance(0.02);
      m_Frames.Step();
    }
  }
};

TEST_F(LayoutRootTest, SidebarsEnterTheirContentAndRaiseOnClose) {
  QStringList log;
  LoggingVM a("a", log);
  LoggingVM b("b", log);
  SidebarVM& sidebar = m_Frame.Root.RightSideVM();
  auto const observer = sidebar.OnClose.Subscribe([&] { log << (sidebar.IsOpen() ? "asked" : "closed"); });

  m_Frame.Root.OpenCloseSidebar(true, LayoutRootViewModel::Right, &a);
  m_Frame.Root.OpenCloseSidebar(true, LayoutRootViewModel::Right, &b);
  sidebar.CloseCommand()->Execute();
  m_Frame.Root.CloseSidebar(LayoutRootViewModel::Right);
  m_Frame.Root.CloseSidebar(LayoutRootViewModel::Right);

  EXPECT_EQ(log, QStringList({"a enters", "a leaves", "b enters", "asked", "closed"}));
  EXPECT_EQ(sidebar.ContentModel(), &b);
}

TEST_F(LayoutRootTest, CountsFramesWhileTheCounterIsOn) {
  LayoutRootViewModel& root = m_Frame.Root;
  root.FPSCommand()->Execute();
  Pass(0.9);
  EXPECT_EQ(root.FPSCount(), 0);
  Pass(0.2);
  EXPECT_NEAR(root.FPSCount(), 50, 1);
  root.FPSCommand()->Execute();
  EXPECT_FALSE(root.FPSUpdateRunning());
  EXPECT_GT(LayoutRootViewModel::PSS(), 0);
}

TEST_F(LayoutRootTest, ShowsDevelopersAnErrorOfAnyThread) {
  LayoutRootViewModel& root = m_Frame.Root;
  auto const fail = [] { Log::Exception("Test", std::runtime_error("lost")); };
  fail();
  root.SetIsDeveloperMode(true);
  EXPECT_FALSE(root.ShowErrorIcon());
  std::thread(fail).join();
  QCoreApplication::processEvents();
  EXPECT_TRUE(root.ShowErrorIcon());
  root.SetIsDeveloperMode(false);
  EXPECT_FALSE(root.ShowErrorIcon());
}

TEST_F(LayoutRootTest, TheWholeFrameScalesWithItsWindow) {
  auto const root = Show("LayoutRoot { width: 1920; height: 1080 }");
  EXPECT_DOUBLE_EQ(m_Frame.ScreenSizes.PixelsPerUnit(), 1.35);
  auto const rightEdge = [&] {
    return root->childItems().front()->mapRectToScene({0, 0, m_Frame.ScreenSizes.ScreenWidth(), 800}).right();
  };
  EXPECT_DOUBLE_EQ(rightEdge(), 1920);
  root->setHeight(900);
  EXPECT_DOUBLE_EQ(rightEdge(), 1920);
  for (QString const path : {"root/leftsidebar", "root/rightsidebar", "root/focusring", "root/titlearea"}) {
    EXPECT_TRUE(m_Frame.Elements.FindWithPath(path)) << path.toStdString();
  }
}

TEST_F(LayoutRootTest, ASmallScreenEnlargesSmallTextsButCutsNone) {
  auto const text = Make("PlainText { text: 'Connected'; font.pixelSize: Theme.smallText }");
  double const designWidth = text->implicitWidth();
  m_Frame.ScreenSizes.SetActualScreenSize({1024, 600});
  EXPECT_NEAR(text->implicitWidth(), designWidth * 20 / 17, 2);  // 20 view units are 15 pixels
  text->setWidth(designWidth + 1);
  EXPECT_EQ(text->property("truncated"), false);
}

TEST_F(LayoutRootTest, TheFocusRingLeavesACircleLight) {
  auto const ring = Make("FocusRing { width: 1000; height: 600; ringSizePercentage: 0.36 }");
  EXPECT_NEAR(ring->property("ringSize").toDouble(), 360, 1e-6);
  EXPECT_NEAR(ring->property("ringThickness").toDouble(), 7.6, 1e-6);
  EXPECT_NEAR(ring->property("backgroundRingSize").toDouble(), 1758.6, 0.1);
  ring->setProperty("isShowing", true);
  ring->setProperty("closing", 2);
  WaitUntil([&] { return ring->property("closing").toDouble() == 2; }, "the ring to close");
  EXPECT_NEAR(ring->property("backgroundRingSize").toDouble(), 1518.6, 0.1);
}

TEST(WorkflowViewModel, LeadsFromStepToStepAndSelectsOneTask) {
  WorkflowViewModel workflow;
  for (QString const name : {"Prepare", "Measure", "Report"}) {
    workflow.AddTask(name, "Icon." + name, name, [] {});
  }
  QString arrows;
  for (auto const& activity : workflow.Activities) {
    arrows += QString(activity->ShowLeftIcon() ? "<" : "|") + (activity->ShowRightIcon() ? ">" : "|");
  }
  EXPECT_EQ(arrows, "|><><|");

  workflow.SetActiveTask("Measure");
  workflow.SetActiveTask("Nothing");
  QString selected;
  for (auto const& activity : workflow.Activities) selected += activity->ActiveTask()->IsSelected() ? "x" : "-";
  EXPECT_EQ(selected, "-x-");
}

}  // namespace
}  // namespace Kavrel::Orvo

#include "scene/Scene.h"

#include <gtest/gtest.h>

#include "platform/FrameLoop.h"
#include "scene/Resizer.h"
#include "scene/view/SceneNode.h"

namespace Kavrel::Orvo {
namespace {

class SceneTest : public testing::Test {
 protected:
  void Run(double seconds) {
    m_Clock.Advance(seconds);
    m_Frames.Step();
  }
  void Show(SceneObject const& object) { m_Scene.Show({.Objects{object}}); }
  SceneObject const& Shown() { return *m_Scene.Shown("M"); }

  ManualClock m_Clock;
  FrameLoop m_Frames{m_Clock};
  Scene m_Scene{m_Frames};
  SceneObject m_Motor{.Name = "M", .Model = "ElectricMotor"};
};

TEST_F(SceneTest, AFadeIsLinearAndANewOneCancelsIt) {
  m_Motor.FadeTime = 1;
  Show(m_Motor);
  m_Motor.Alpha = 0.2f;
  Show(m_Motor);
  EXPECT_EQ(Shown().Alpha, 1);
  Run(0.25);
  EXPECT_FLOAT_EQ(Shown().Alpha, 0.8f);

  m_Motor.Alpha = 1;
  m_Motor.FadeTime = 0.1f;
  Show(m_Motor);
  Run(0.05);
  EXPECT_FLOAT_EQ(Shown().Alpha, 0.9f);
  Run(2);
  EXPECT_EQ(Shown(), m_Motor);
}

TEST_F(SceneTest, AResizedMarkerEasesOutAndEndsExactly) {
  Resizer const resizer{.LargeScale = 3, .LargePosition{0, 1, 0}};
  Show(m_Motor);
  Show(resizer.Apply(m_Motor, Resizer::Size::Large));
  Run(0.03);
  EXPECT_NEAR(Shown().Place.Scale.x(), 2, 1e-4);
  Run(0.3);
  EXPECT_EQ(Shown().Place, (Pose{{0, 1, 0}, {}, {3, 3, 3}}));
}

TEST_F(SceneTest, JitterIsNotDrawnButDriftIs) {
  Show(m_Motor);
  int moves = 0;
  QObject::connect(static_cast<SceneNode*>(m_Scene.Nodes()->At(0)), &SceneNode::moved, [&] { ++moves; });
  for (int i = 0; i < 50; ++i) {
    m_Motor.Place.Position.setY(i % 2 * 0.001f);
    Show(m_Motor);
    Run(0.02);
  }
  EXPECT_EQ(moves, 0);
  for (int i = 1; i <= 50; ++i) {
    m_Motor.Place.Position.setY(i * 0.001f);
    Show(m_Motor);
  }
  EXPECT_NEAR(Shown().Place.Position.y(), 0.05, 0.0031);
}

TEST_F(SceneTest, ObjectsKeepTheirNodesByName) {
  m_Scene.Show({.Objects{{.Name = "S", .Model = "Pump"}, m_Motor}});
  QObject const* const node = m_Scene.Nodes()->At(1);
  m_Motor.Model = "Generator";
  Show(m_Motor);
  EXPECT_EQ(m_Scene.Nodes()->Count(), 1);
  EXPECT_EQ(m_Scene.Nodes()->At(0), node);
  EXPECT_EQ(Shown().Model, "Generator");
}

}  // namespace
}  // namespace Kavrel::Orvo

#include <QDir>
#include <QTest>
#include <QThread>

#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/input/InputFieldVM.h"
#include "gui/framework/tests/FrameFixture.h"
#include "scene/Scene.h"
#include "scene/view/SceneViewport.h"
#include "testing/MessageCatcher.h"

namespace Kavrel::Orvo {
namespace {

class SceneViewTest : public FrameFixture {
 protected:
  SceneViewTest() {
    m_Dialogs.ProvideTo(m_Engine);
    m_Content.Objects = {{.Name = "S", .Model = "Pump", .Paint = SceneColors::Stationary},
                         {.Name = "C", .Model = "ShortFlex"},
                         {.Name = "M", .Model = "ElectricMotor", .Place = Pose().Turned({}, {0, 1, 0}, 180)},
                         {.Name = "s", .Model = "DetectorS", .Place{{-0.75, 0, 0}}},
                         {.Name = "m", .Model = "DetectorM", .Place{{0.75, 0, 0}}},
                         Beam("beam", {-0.6f, 1.44f, 0}, {0.6f, 1.44f, 0}),
                         BasePlate({{-4.2f, -1, -1}, {4.2f, 1, 1}})};
    Dimensions::Distance const feet{m_Content.Objects[2].Point("F1"), {0, 0, -0.8f}, true, "F1-F2", {0, 0, -0.3f}, 0.5};
    m_Content.Annotations = Dimensions::AnnotationManager().UpdateLineLists(
        {{.Position = m_Content.Objects[2].Point("F2"), .Distances{feet}}});
    m_Content.Plates = {{.Position{-3, 2, 0}, .Text = "A–B", .Icon = "Icon.Locked"}};
    m_Content.Points["top"] = {3, 1, 0};
    m_Scene.Show(m_Content);
    m_Fields.Add(std::make_unique<InputFieldVM>()).SetKey("F1-F2");
    m_Fields.At(0)->SetLargeInfoText("F1-F2");
    m_Fields.Add(std::make_unique<InputFieldVM>()).SetKey("elsewhere");

    m_View = Show(R"(import Orvo.Scene
        SceneView {
          id: view; width: 1280; height: 800
          SceneAnchor { objectName: "anchor"; view: view; key: "top" }
          SceneLeader { view: view; key: "top"; target: button }
          Tappable { id: button; x: 1200; y: 720 }
        })");
    m_View->setProperty("scene", QVariant::fromValue(&m_Scene));
    m_View->setProperty("fields", QVariant::fromValue<ObjectListModelBase*>(&m_Fields));
    m_Window.show();
    EXPECT_TRUE(QTest::qWaitForWindowExposed(&m_Window, 60000));
    m_Frames.Step();
  }
  ~SceneViewTest() override { EXPECT_EQ(m_Messages.Lines().join('\n').toStdString(), ""); }

  Camera Eye() const { return m_View->findChild<SceneViewport*>()->CurrentCamera(); }
  QQuickItem* Field(QString const& key) const {
    for (QQuickItem* item : m_View->childItems())
      if (item->property("key") == key) return item;
    return nullptr;
  }
  void Drag(QPointF from, QPoint by) {
    QTest::mousePress(&m_Window, Qt::LeftButton, {}, from.toPoint());
    for (int i = 1; i <= 4; ++i) QTest::mouseMove(&m_Window, from.toPoint() + by * i / 4);
    QTest::mouseRelease(&m_Window, Qt::LeftButton, {}, from.toPoint() + by);
  }

  QTest::QTouchEventSequence Touch() { return QTest::touchEvent(&m_Window, m_Screen); }
  // Delivers the moves of fingers, which the window collects until then.
  void NextFrame() {
    bool isDelivered = false;
    QObject const listener;
    QObject::connect(&m_Window, &QQuickWindow::afterAnimating, &listener, [&] { isDelivered = true; });
    m_Window.update();
    EXPECT_TRUE(QTest::qWaitFor([&] { return isDelivered; }, 60000));
  }

  Dialogs m_Dialogs{m_Frame, m_Lexicon, m_Frames};
  QPointingDevice* const m_Screen = QTest::createTouchDevice();
  MessageCatcher m_Messages;
  SceneContent m_Content;
  Scene m_Scene{m_Frames};
  ObjectListModel<InputFieldVM> m_Fields;
  std::unique_ptr<QQuickItem> m_View;
};

TEST_F(SceneViewTest, ADragOnTheSceneOrbitsAndFlatItemsFollow) {
  QImage const picture = m_Window.grabWindow();
  QDir().mkpath("pictures");
  picture.save("pictures/SceneView.png");
  QColor const motor = picture.pixelColor(Eye().Project({3.8f, 0, -0.88f}).toPoint());
  EXPECT_GT(motor.blue(), motor.red() + 20);
  QPointF const plate = Eye().Project(m_Content.Plates[0].Position);
  EXPECT_EQ(picture.pixelColor(plate.toPoint() + QPoint(-37, 12)), m_Content.Plates[0].Background);
  EXPECT_FALSE(Field("elsewhere")->isVisible());

  QPointF const field = Field("F1-F2")->position();
  // The first of four moves only shows that it is a drag.
  Drag({100, 100}, {200, 40});
  EXPECT_FLOAT_EQ(Eye().Yaw, 37.5);
  EXPECT_FLOAT_EQ(Eye().Pitch, 19.5);
  EXPECT_NE(Field("F1-F2")->position(), field);
  EXPECT_EQ(Named(m_View, "anchor")->position(), Eye().Project({3, 1, 0}));
}

TEST_F(SceneViewTest, ADragThatStartsOnAFieldOrAButtonNeverOrbits) {
  Camera const before = Eye();
  Drag({1220, 740}, {-400, -400});
  Field("F1-F2")->childItems().last()->setEnabled(false);
  Drag(Field("F1-F2")->position() + QPointF(20, 20), {-400, -400});
  EXPECT_EQ(Eye(), before);
}

TEST_F(SceneViewTest, OneFingerOrbitsTwoZoomAndTwoTapsReturnToTheUsualView) {
  Camera const usual = Eye();
  Touch().press(0, {100, 100});
  for (int const x : {140, 180}) {
    Touch().move(0, {x, 100});
    NextFrame();
  }
  Touch().release(0, {180, 100});
  EXPECT_FLOAT_EQ(Eye().Yaw, 10);

  // Two fingers never touch the screen at the same moment.
  float const scale = Eye().Scale;
  Touch().press(0, {500, 100});
  Touch().stationary(0).press(1, {600, 100});
  for (int i = 1; i <= 10; ++i) {
    Touch().move(0, {500 - 15 * i, 100}).move(1, {600 + 15 * i, 100});
    NextFrame();
  }
  Touch().stationary(0).release(1, {750, 100});
  Touch().release(0, {350, 100});
  EXPECT_GT(Eye().Scale, 1.3 * scale);
  EXPECT_FLOAT_EQ(Eye().Yaw, 10);

  Camera const turned = Eye();
  for (int tap = 0; tap < 2; ++tap) {
    EXPECT_EQ(Eye(), turned);
    Touch().press(0, {100, 100});
    Touch().move(0, {105, 105});
    Touch().release(0, {105, 105});
  }
  for (int i = 0; i < 10; ++i) {
    m_Clock.Advance(0.1);
    m_Frames.Step();
  }
  EXPECT_EQ(Eye(), usual);
}

TEST_F(SceneViewTest, AFieldCanBeTappedWhileTheOtherHandTouchesTheScene) {
  QPoint const field = (Field("F1-F2")->position() + QPointF(20, 20)).toPoint();
  Touch().press(0, {20, 400});
  Touch().stationary(0).press(1, field);
  Touch().stationary(0).release(1, field);
  Touch().release(0, {20, 400});
  EXPECT_TRUE(m_Frame.Root.RightSideVM().IsOpen());
}

TEST_F(SceneViewTest, NewSettingsUndoTheOrbitAndGlideUnlessTheCameraIsQuick) {
  Drag({100, 100}, {40, 0});
  m_Content.Camera = {.Yaw = 90, .IsOrthographic = true, .CanOrbit = false};
  m_Scene.Show(m_Content);
  m_Frames.Step();
  EXPECT_GT(Eye().Yaw, 10);
  EXPECT_LT(Eye().Yaw, 50);
  EXPECT_FALSE(Eye().IsOrthographic());
  m_Clock.Advance(1);
  m_Frames.Step();
  Drag({100, 100}, {40, 0});
  EXPECT_EQ(Eye().Yaw, 90);
  EXPECT_TRUE(Eye().IsOrthographic());

  m_Content.Camera.Yaw = 180;
  m_Scene.Show(m_Content, true);
  EXPECT_EQ(Eye().Yaw, 180);
}

TEST_F(SceneViewTest, NothingOfTheOldPictureRemainsWhenAMachineFadesOrIsRemoved) {
  auto const motor = [&] { return m_Window.grabWindow().pixelColor(Eye().Project({3.8f, 0, -0.88f}).toPoint()); };
  m_Content.Camera.Subject = Bounds{{-5, -1, -1}, {5, 2, 1}}.Corners();
  m_Scene.Show(m_Content, true);
  QColor const solid = motor();
  for (float const alpha : {0.8f, 0.4f, 0.1f, 0.f, 0.6f, 1.f}) {
    m_Content.Find("M")->Alpha = alpha;
    m_Scene.Show(m_Content);
    EXPECT_NEAR(motor().red(), 255 + (solid.red() - 255) * alpha, 8) << alpha;
  }
  m_Content.Objects.removeAt(2);
  m_Scene.Show(m_Content);
  EXPECT_EQ(motor(), Qt::white);
}

// Qt 6.4 frees a view's materials on the main thread, whatever the render thread is doing with them.
TEST_F(SceneViewTest, AViewIsNotDestroyedWhileItsFrameIsBeingDrawn) {
  std::atomic<bool> isDrawing = false;
  QObject const listener;
  auto const slowStart = [] { QThread::msleep(100); };
  QObject::connect(
      &m_Window, &QQuickWindow::afterSynchronizing, &listener, [&] { isDrawing = true; }, Qt::DirectConnection);
  QObject::connect(&m_Window, &QQuickWindow::beforeRendering, &listener, slowStart, Qt::DirectConnection);
  auto const slowEnd = [&] {
    QThread::msleep(100);
    isDrawing = false;
  };
  QObject::connect(&m_Window, &QQuickWindow::afterFrameEnd, &listener, slowEnd, Qt::DirectConnection);
  m_Content.Camera.Yaw = 30;
  m_Scene.Show(m_Content, true);
  ASSERT_TRUE(QTest::qWaitFor([&] { return isDrawing.load(); }, 60000));
  m_View.reset();
  EXPECT_FALSE(isDrawing);
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  m_Window.grabWindow();
}

}  // namespace
}  // namespace Kavrel::Orvo

#include <QQmlContext>
#include <QTest>

#include "gui/controls/devices/DeviceListWidgetVM.h"
#include "gui/controls/tests/LiveDevices.h"
#include "gui/framework/tests/FrameFixture.h"

namespace Kavrel::Orvo {
namespace {

struct LiveDeviceSlotTest : FrameFixture, LiveDevices {
  struct Part {
    QString Text;  // empty for the picture
    QRectF Place;
  };
  // The texts and the picture that can be seen.
  static void FindParts(QQuickItem const& within, QList<Part>& parts) {
    if (!within.isVisible() || within.opacity() == 0) return;
    QString const text = within.inherits("QQuickText") ? within.property("text").toString() : QString();
    if (!text.isEmpty() || QString(within.metaObject()->className()).startsWith("PsdSurface")) {
      double const width = text.isEmpty() ? within.width() : within.implicitWidth();
      parts << Part{text, within.mapRectToScene({0, 0, width, within.height()})};
    }
    for (QQuickItem const* const child : within.childItems()) FindParts(*child, parts);
  }
};

// Close to zero, a trembling value changes its sign many times a second.
TEST_F(LiveDeviceSlotTest, DigitsStandStillWhileAMinusComesAndGoes) {
  Manager.Configure(DevicePriority::None, {{"A", {DetectorTypes::OrvoHol_S}}});
  auto& unit = Select(UnitType::S);
  LiveDeviceSlotVM slot(Slot(), Services, "A", LiveDevicePurpose::General);
  slot.OnEnter();
  m_Engine.rootContext()->setContextProperty("slot", &slot);
  auto const view = Show("import Orvo.Controls\nLiveDeviceSlot { vm: slot }");
  // Alone, one of four, in a narrow column, and enlarged.
  for (QSizeF const size : {QSizeF(404, 500), {404, 242}, {280, 500}, {824, 500}}) {
    view->setSize(size);
    QStringList places[2];
    for (double const value : {0.2, -0.2}) {
      for (int update = 0; update < 3; ++update) SetPsd(unit, value, value);
      QList<Part> parts;
      FindParts(*view, parts);
      for (Part const& part : parts) {
        QString const digits = QString(part.Text).remove(QChar(0x2212));
        if (!digits.isEmpty()) places[value < 0] << digits + " ends at " + QString::number(part.Place.right(), 'f', 1);
        if (!part.Text.startsWith(QChar(0x2212))) continue;
        // It would run into what is there, or two values would read like a subtraction.
        for (Part const& other : parts) {
          bool const isBefore = other.Place.left() < part.Place.left() && other.Place.top() < part.Place.center().y() &&
                                other.Place.bottom() > part.Place.center().y();
          bool const isName = other.Text == "V" || other.Text == "H";
          double const air = part.Place.left() - other.Place.right();
          EXPECT_TRUE(!isBefore || air >= (isName ? 12 : 40)) << size.width() << ": " << air;
        }
      }
    }
    EXPECT_EQ(places[0].join('\n').toStdString(), places[1].join('\n').toStdString()) << size.width();
    EXPECT_TRUE(places[1].join('\n').contains("0.2 ends at")) << size.width();
  }
}

TEST_F(LiveDeviceSlotTest, ATapOpensTheMenuWhereTheViewHasOne) {
  Manager.Configure(DevicePriority::None, {{"A", {DetectorTypes::OrvoHol_S}}});
  Select(UnitType::S);
  LiveDeviceSlotVM slot(Slot(), Services, "A", LiveDevicePurpose::General);
  slot.SetCanZoom(true);
  slot.OnEnter();
  m_Engine.rootContext()->setContextProperty("slot", &slot);
  auto const view = Show("import Orvo.Controls\nLiveDeviceSlot { vm: slot }");
  for (bool const hasMenu : {false, true}) {
    view->setProperty("contextMenuEnabled", hasMenu);
    for (auto const type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
      QPointF const middle(200, 250);
      QMouseEvent event(type, middle, middle, Qt::LeftButton,
                        type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
      QCoreApplication::sendEvent(&m_Window, &event);
    }
    EXPECT_EQ(slot.ContextMenuOpen(), hasMenu);
  }
}

TEST_F(LiveDeviceSlotTest, ADoubleTapInTheListChoosesADeviceAndALaterTapTakesItOut) {
  Manager.Configure(DevicePriority::None, {{"A", {DetectorTypes::OrvoHol_S}}});
  Select(UnitType::S);
  DeviceListWidgetVM list(Manager, Slot(), Texts);
  list.OnEnter();
  m_Engine.rootContext()->setContextProperty("list", &list);
  auto const view = Show("import Orvo.Controls\nDeviceListWidget { vm: list; width: 404; height: 500 }");
  m_Window.show();
  ASSERT_TRUE(QTest::qWaitForWindowExposed(&m_Window, 60000));
  m_Window.grabWindow();  // lays out the row
  QPointingDevice* const screen = QTest::createTouchDevice();
  QPoint const row(200, 60);
  for (bool const isMouse : {false, true}) {
    Slot().ClearSelected();
    // Two quick taps, then a later one.
    for (auto const& [pause, isSelected] : {std::pair(1.0, true), {0.2, true}, {1.0, false}}) {
      m_Clock.Advance(pause);
      m_Frames.Step();
      if (isMouse) {
        QTest::mouseClick(&m_Window, Qt::LeftButton, {}, row);
      } else {
        QTest::touchEvent(&m_Window, screen).press(0, row);
        QTest::touchEvent(&m_Window, screen).release(0, row);
      }
      m_Frames.Step();  // the time begins when the main thread is free again
      EXPECT_EQ(Slot().Selected() != nullptr, isSelected) << (isMouse ? "mouse" : "finger") << " after " << pause;
    }
  }
}

}  // namespace
}  // namespace Kavrel::Orvo

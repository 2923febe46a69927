/*
 * Filters the pointer events of its window and swallows a press that quickly follows a tap at the
 * same place, if the item has opened or closed since that tap. SetIsOpen marks such a change,
 * eventFilter records the place and time of taps, and IsSecondTap compares the next press with
 * them.
 */
#include "gui/framework/elements/SecondTapStopper.h"

#include <QLineF>
#include <QPointerEvent>
#include <QPointingDevice>
#include <QQuickWindow>

#include "gui/framework/frame/LayoutRootViewModel.h"
#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {

void SecondTapStopper::SetIsOpen(bool isOpen) {
  if (isOpen == m_IsOpen) return;
  m_IsOpen = isOpen;
  m_HasChanged = m_Frames && m_Frames->Time() - m_TapTime < Time;
  // Taps that come while the main thread is busy with what opens are delivered late.
  auto const start = [self = QPointer(this)] {
    // A press let through in the meantime has cleared m_HasChanged, and its own time then stays.
    if (self && self->m_HasChanged && self->m_Frames) self->m_TapTime = self->m_Frames->Time();
  };
  if (m_HasChanged) m_Frames->Queue(start);
  Q_EMIT IsOpenChanged();
}

void SecondTapStopper::itemChange(ItemChange change, ItemChangeData const& data) {
  if (change == ItemSceneChange) {
    if (m_Window) m_Window->removeEventFilter(this);
    m_Window = data.window;
    if (m_Window) m_Window->installEventFilter(this);
    m_Frames = m_Window ? &Provided<LayoutRootViewModel>(qmlEngine(this))->Frames : nullptr;
  }
  QQuickItem::itemChange(change, data);
}

bool SecondTapStopper::IsSecondTap(QEventPoint const& tap) const {
  bool const isFinger = tap.device()->type() == QInputDevice::DeviceType::TouchScreen;
  bool const hasMoved = m_WasTapped && !contains(mapFromScene(m_LastTap));
  // When what was tapped has moved away, a press after 0.45 s is still stopped, but on the keypad
  // it passes, since only 0.3 s apply there.
  double const time = hasMoved && !IsOnKeypad(tap.position()) ? TimeAfterMove : Time;
  return m_HasChanged && m_Frames->Time() - m_TapTime < time &&
         QLineF(tap.position(), m_LastTap).length() < (isFinger ? FingerDistance : MouseDistance) &&
         (m_WasTapped || contains(mapFromScene(tap.position())));
}

// A number may be typed as soon as its keys are there.
bool SecondTapStopper::IsOnKeypad(QPointF const& place) const {
  SidebarVM const& sidebar = Provided<LayoutRootViewModel>(qmlEngine(this))->RightSideVM();
  // With 200 units at 1.5 pixels each, in a window 1000 wide, the keypad is what lies right of
  // 700.
  double const width = sidebar.MinWidth() * Provided<Sizes>(qmlEngine(this))->PixelsPerUnit();
  return sidebar.IsOpen() && place.x() > m_Window->width() - width;
}

bool SecondTapStopper::eventFilter(QObject*, QEvent* event) {
  // The taps of ButtonKeys come from the application itself.
  if (!event->isPointerEvent() || !event->spontaneous()) return false;
  for (QEventPoint const& point : static_cast<QPointerEvent*>(event)->points()) {
    if (point.state() != QEventPoint::Pressed && point.state() != QEventPoint::Released) continue;
    if (point.state() == QEventPoint::Pressed) {
      // A stopped press leaves m_LastTap and m_HasChanged alone, so a third quick one is compared
      // with the same first tap.
      if (IsSecondTap(point)) return true;
      m_LastTap = point.position();
      m_WasTapped = contains(mapFromScene(m_LastTap));
      m_HasChanged = false;
    }
    m_TapTime = m_Frames->Time();
  }
  return false;
}

}  // namespace Kavrel::Orvo

#pragma once

#include <QPointer>
#include <QQuickItem>

#include "platform/FrameLoop.h"

namespace Kavrel::Orvo {

// Lies where something comes and goes, such as a menu, or in what moves when it is tapped. The second of two quick taps
// at one place was meant for what was there at the first one, so it is not delivered. Taps elsewhere count, and so do
// keys that press buttons.
class SecondTapStopper : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  // Whether it is there now.
  Q_PROPERTY(bool isOpen READ IsOpen WRITE SetIsOpen NOTIFY IsOpenChanged)

 public:
  static constexpr double Time = 0.3;  // s, from the end of the first tap
  // When what was tapped has moved away: even the second of two slow taps was not meant for what is there now.
  static constexpr double TimeAfterMove = 0.6;
  // Pixels between two taps at one place. A mouse rests between them, and quickly reaches what is near.
  static constexpr double FingerDistance = 60, MouseDistance = 10;

  explicit SecondTapStopper(QQuickItem* parent = nullptr) : QQuickItem(parent) {}

  bool IsOpen() const { return m_IsOpen; }
  void SetIsOpen(bool isOpen);
  bool eventFilter(QObject* window, QEvent* event) override;

  Q_SIGNAL void IsOpenChanged();

 protected:
  void itemChange(ItemChange change, ItemChangeData const& data) override;

 private:
  bool IsSecondTap(QEventPoint const& tap) const;
  bool IsOnKeypad(QPointF const& place) const;

  bool m_IsOpen = false;
  FrameLoop* m_Frames = nullptr;  // set while it is in a window
  QPointer<QQuickWindow> m_Window;
  QPointF m_LastTap;         // in the window
  bool m_WasTapped = false;  // by the last tap, wherever this has moved since
  double m_TapTime = -Time;
  bool m_HasChanged = false;  // by the last tap
};

}  // namespace Kavrel::Orvo

#pragma once

#include <QQuickWindow>

namespace Kavrel::Orvo {

// Presses buttons by their keys (ButtonProperties). A key belongs to the frontmost visible button that has it: a keypad
// comes before the dialog behind it, and that before the page. It acts like a tap on the middle of the button, so it
// does nothing while the button is disabled or something covers it. One for each window, which owns it.
class ButtonKeys : public QObject {
 public:
  static void Attach(QQuickWindow& window);

  bool eventFilter(QObject* windowOrField, QEvent* event) override;

 private:
  explicit ButtonKeys(QQuickWindow& window);

  bool Press(int key, bool isRepeated);
  void Touch(QEvent::Type type) const;

  QQuickWindow& m_Window;
  int m_HeldKey = 0;
  QPointF m_Touched;  // in the window
};

}  // namespace Kavrel::Orvo

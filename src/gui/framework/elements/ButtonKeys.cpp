#include "gui/framework/elements/ButtonKeys.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <algorithm>
#include <ranges>

#include "gui/framework/elements/ButtonProperties.h"
#include "gui/framework/elements/VisualTree.h"

namespace Kavrel::Orvo {

// The visible element that passes and is drawn in front of all others that pass, of this one and all below.
template <std::predicate<QQuickItem const*> Test>
static QQuickItem* FindFrontmost(QQuickItem* element, Test const& test) {
  if (!element->isVisible()) return nullptr;
  auto children = element->childItems();
  std::ranges::stable_sort(children, {}, [](QQuickItem const* child) { return child->z(); });
  for (QQuickItem* const child : children | std::views::reverse) {
    if (QQuickItem* const inside = FindFrontmost(child, test)) return inside;
  }
  return test(element) ? element : nullptr;
}

// Whether a tap at that position of the window reaches the element, unless something is in front of it.
static bool TakesTap(QQuickItem const* element, QPointF const& position) {
  auto const hidesIt = [&](QQuickItem const* above) {
    return above->clip() && !above->contains(above->mapFromScene(position));
  };
  bool const isEnabled = element->isEnabled() && element->property("enabled").toBool();  // a MouseArea has its own
  return isEnabled && element->acceptedMouseButtons().testFlag(Qt::LeftButton) &&
         element->contains(element->mapFromScene(position)) && !VisualTree::FindAncestor(element, hidesIt);
}

static bool IsCharacter(int key) { return key < Qt::Key_Escape; }

// Whether the text that is being typed needs the key itself.
static bool IsTyped(QQuickWindow const& window, int key) {
  QQuickItem const* const focused = window.activeFocusItem();
  if (!focused || focused->property("readOnly").toBool()) return false;
  bool const hasLines = focused->inherits("QQuickTextEdit");
  if (key == Qt::Key_Return) return hasLines || focused->property("nextField").value<QQuickItem*>();
  return (hasLines || focused->inherits("QQuickTextInput")) && (IsCharacter(key) || key == Qt::Key_Backspace);
}

void ButtonKeys::Attach(QQuickWindow& window) {
  if (!window.property("buttonKeys").toBool()) new ButtonKeys(window);
}

ButtonKeys::ButtonKeys(QQuickWindow& window) : QObject(&window), m_Window(window) {
  window.setProperty("buttonKeys", true);
  window.installEventFilter(this);
  // IBus hands some keys to the field that has the focus, past the window.
  connect(&window, &QWindow::focusObjectChanged, this, [this](QObject* field) {
    if (field) field->installEventFilter(this);
  });
}

bool ButtonKeys::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::KeyPress && event->type() != QEvent::KeyRelease) return false;
  auto const& typed = static_cast<QKeyEvent const&>(*event);
  int const key = typed.key() == Qt::Key_Enter ? Qt::Key_Return : typed.key();
  if (event->type() == QEvent::KeyPress) return Press(key, typed.isAutoRepeat());
  if (key != m_HeldKey) return false;
  if (!typed.isAutoRepeat()) {
    m_HeldKey = 0;
    Touch(QEvent::MouseButtonRelease);
  }
  return true;
}

// Returns whether a button has the key.
bool ButtonKeys::Press(int key, bool isRepeated) {
  if (IsTyped(m_Window, key)) return false;
  QQuickItem* const button = FindFrontmost(m_Window.contentItem(), [key](QQuickItem const* element) {
    auto const* const keys = ButtonProperties::Of(element);
    return keys && keys->HasKey(key);
  });
  if (!button || isRepeated) return button;
  if (m_HeldKey != 0 && IsCharacter(m_HeldKey)) {
    Touch(QEvent::MouseButtonRelease);  // who types fast presses the next digit before the last one is released
  } else if (QQuickItem* const held = m_HeldKey != 0 ? m_Window.mouseGrabberItem() : nullptr) {
    held->ungrabMouse();  // the release may have got lost with the window's focus
  }
  m_HeldKey = 0;
  m_Touched = button->mapToScene(QPointF(button->width() / 2, button->height() / 2));
  QQuickItem const* const reached =
      FindFrontmost(m_Window.contentItem(), [this](QQuickItem const* element) { return TakesTap(element, m_Touched); });
  if (reached == button || button->isAncestorOf(reached)) {
    m_HeldKey = key;
    Touch(QEvent::MouseButtonPress);
  }
  return true;
}

void ButtonKeys::Touch(QEvent::Type type) const {
  bool const isPress = type == QEvent::MouseButtonPress;
  QMouseEvent touch(type, m_Touched, m_Window.mapToGlobal(m_Touched), Qt::LeftButton,
                    isPress ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
  QCoreApplication::sendEvent(&m_Window, &touch);
}

}  // namespace Kavrel::Orvo

#include "gui/framework/elements/ButtonProperties.h"

#include "foundation/Log.h"
#include "gui/framework/elements/ButtonKeys.h"

namespace Kavrel::Orvo {

ButtonProperties::ButtonProperties(QObject* element) : AttachedToElement(element) {
  if (IsLoaded()) OnLoaded();
}

ButtonProperties const* ButtonProperties::Of(QQuickItem const* element) {
  return qobject_cast<ButtonProperties*>(qmlAttachedPropertiesObject<ButtonProperties>(element, false));
}

void ButtonProperties::SetBindToKey(QString const& names) {
  if (names == m_BindToKey) return;
  m_BindToKey = names;
  m_Keys = QKeySequence(names);
  if (HasKey(Qt::Key_unknown) || (m_Keys.isEmpty() && !names.isEmpty())) {
    Log::Error("ButtonProperties", u"Could not parse keycode from string: {0}", names);
  }
  Q_EMIT Changed();
}

void ButtonProperties::SetIsDefault(bool isDefault) {
  m_IsDefault = isDefault;
  Q_EMIT Changed();
}

bool ButtonProperties::HasKey(int key) const {
  for (int i = 0; i < m_Keys.count(); ++i) {
    if (m_Keys[i].key() == key) return true;
  }
  return m_IsDefault && key == Qt::Key_F12;
}

void ButtonProperties::OnLoaded() { ButtonKeys::Attach(*Element()->window()); }

}  // namespace Kavrel::Orvo

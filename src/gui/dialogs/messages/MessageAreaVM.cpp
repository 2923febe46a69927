#include "gui/dialogs/messages/MessageAreaVM.h"

#include "foundation/Log.h"

namespace Kavrel::Orvo {

void MessageAreaVM::SetActiveMessager(IMessager* messager) {
  if (messager != ActiveMessager()) {
    if (m_Page) m_Page->disconnect(this);
    m_ActiveMessager = messager;
    m_Page = dynamic_cast<NotifyPropertyChangedBase*>(messager);
    m_Changes.Reset();
    if (m_Page) {
      Log::Trace("MessageArea", u"Changed active messager to: {0}", m_Page->metaObject()->className());
      m_Changes = m_Page->SubscribePropertyChanged([this](auto&, QLatin1StringView name) {
        if (name == QLatin1StringView("Message") || name == QLatin1StringView("Opacity")) Update();
      });
      connect(m_Page, &QObject::destroyed, this, &MessageAreaVM::Update);
    }
  }
  Update();
}

void MessageAreaVM::Update() {
  IMessager const* const messager = ActiveMessager();
  if (!messager || messager->Message().isEmpty()) return Hide();
  SetIsMultiline(messager->IsMultiline());
  SetOpacity(messager->Opacity());
  SetMessage(messager->Message());
  SetShowMessageArea(true);
}

}  // namespace Kavrel::Orvo

#include "programs/framework/dialogs/NamingDialogVM.h"

#include <QPointer>
#include <QRegularExpression>

namespace Kavrel::Orvo {

void NamingDialogVM::Scan() {
  m_Scan([self = QPointer(this)](QString const& code) {
    if (self && !code.isEmpty()) self->SetQRCode(CodeText(code));
  });
}

void NamingDialogVM::SetName(QString const& name) {
  if (IsStoring()) return;
  static QRegularExpression const notAllowed("[^\\w\\p{M}\\- ]", QRegularExpression::UseUnicodePropertiesOption);
  StoreName(QString(name).remove(notAllowed));
  NotifyPropertyChanged("Name");
  NotifyPropertyChanged("CanSave");
}

void NamingDialogVM::ShowStoring(bool isStoring) {
  SetIsStoring(isStoring);
  NotifyPropertyChanged("CanSave");
}

}  // namespace Kavrel::Orvo

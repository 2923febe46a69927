#include "programs/framework/dialogs/NamingDialogVM.h"

#include <QPointer>
#include <QRegularExpression>

#include "persistence/files/FileTag.h"

namespace Kavrel::Orvo {

NamingDialogVM::NamingDialogVM(CodeScanner scan) : m_Scan(std::move(scan)) {
  connect(this, &NamingDialogVM::IsComposingChanged, this, &NamingDialogVM::CanSaveChanged);
}

void NamingDialogVM::Scan() {
  m_Scan([self = QPointer(this)](QString const& code) {
    if (self && !code.isEmpty()) self->SetQRCode(FileTag::CodeText(code));
  });
}

void NamingDialogVM::SetName(QString const& name) {
  if (IsStoring()) return;
  static QRegularExpression const behindDigit("(?<=\\d)[./+&,:]", QRegularExpression::UseUnicodePropertiesOption);
  static QRegularExpression const beforeBlank("(?<=\\d)_(?= )", QRegularExpression::UseUnicodePropertiesOption);
  static QRegularExpression const notAllowed("[^\\w\\p{M}\\x{200C}\\x{200D}\\- ]",
                                             QRegularExpression::UseUnicodePropertiesOption);
  StoreName(QString(name).replace(behindDigit, "_").remove(beforeBlank).remove(notAllowed));
  NotifyPropertyChanged("Name");
  NotifyPropertyChanged("CanSave");
}

void NamingDialogVM::ShowStoring(bool isStoring) {
  SetIsStoring(isStoring);
  NotifyPropertyChanged("CanSave");
}

}  // namespace Kavrel::Orvo

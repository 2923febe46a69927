#include "programs/framework/dialogs/NamingDialogVM.h"

#include <QRegularExpression>

namespace Kavrel::Orvo {

QString CodeText(QString const& scanned) {
  constexpr int LongestCode = 500;
  return scanned.simplified().left(LongestCode);
}

void NamingDialogVM::SetName(QString const& name) {
  static QRegularExpression const notAllowed("[^\\w\\- ]", QRegularExpression::UseUnicodePropertiesOption);
  StoreName(QString(name).remove(notAllowed));
  NotifyPropertyChanged("Name");
  NotifyPropertyChanged("CanSave");
}

}  // namespace Kavrel::Orvo

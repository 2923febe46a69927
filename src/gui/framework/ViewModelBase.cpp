#include "gui/framework/ViewModelBase.h"

#include <QMetaProperty>

namespace Kavrel::Orvo {

void ViewModelBase::RefreshCommands() {
  QMetaObject const* const type = metaObject();
  for (int i = ViewModelBase::staticMetaObject.propertyCount(); i < type->propertyCount(); ++i) {
    QMetaProperty const property = type->property(i);
    if (property.metaType() != QMetaType::fromType<Command*>()) continue;
    if (auto* const command = property.read(this).value<Command*>()) command->FireCanExecuteChanged();
  }
}

}  // namespace Kavrel::Orvo

#include "gui/framework/frame/ViewLocator.h"

#include <QMetaClassInfo>

#include "foundation/Log.h"

namespace Kavrel::Orvo {

QUrl ViewLocator::ViewOf(QObject const* viewModel) const {
  if (!viewModel) return {};
  QMetaObject const* const type = viewModel->metaObject();
  int const info = type->indexOfClassInfo("View");
  if (info >= 0) return QUrl(QString("qrc:/qt/qml/") + type->classInfo(info).value());
  Log::Error("ViewLocator", u"{0} has no view", type->className());
  return {};
}

}  // namespace Kavrel::Orvo

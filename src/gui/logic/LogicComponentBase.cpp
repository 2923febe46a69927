#include "gui/logic/LogicComponentBase.h"

#include <QQmlProperty>

#include "foundation/Log.h"
#include "gui/framework/elements/RootGuiManager.h"
#include "gui/framework/frame/LayoutRootViewModel.h"
#include "gui/framework/look/EngineSingleton.h"
#include "gui/logic/ISender.h"

namespace Kavrel::Orvo {

QQuickItem* LogicComponentBase::findElement(QString const& path) const {
  if (path.isEmpty() || !RootGuiManager::ValidatePath(path)) return nullptr;
  return Provided<RootGuiManager>(qmlEngine(this))->FindElementWithPath(this, path);
}

void LogicComponentBase::sendEvent(QString const& eventValue, QVariant const& parameter) const {
  auto* const program = dynamic_cast<ISender*>(Provided<LayoutRootViewModel>(qmlEngine(this))->ViewModel());
  if (!program) return logError("ActiveProgram is null");
  if (eventValue.isEmpty()) return logError("Event is null or empty");
  if (!program->SendNamedEvent(eventValue.section('.', -2, -2), eventValue.section('.', -1), parameter)) {
    logError("The active program has no event " + eventValue);
  }
}

void LogicComponentBase::write(QObject* target, QString const& name, QVariant value) const {
  QQmlProperty const property(target, name);
  if (!property.isWritable())
    return qmlEngine(this)->throwError("Property not found, check PropertyName (" + name + ")");
  bool isValid = true;
  if (value.typeId() == QMetaType::QString) {
    QString const text = value.toString().toLower();
    if (property.propertyType() == QMetaType::Bool) {
      bool const isVisibility = name == u"visible" && QStringList{"visible", "hidden", "collapsed"}.contains(text);
      isValid = isVisibility || text == u"true" || text == u"false";
      value = text == u"true" || text == u"visible";
    } else if (property.propertyType() == QMetaType::Double || property.propertyType() == QMetaType::Float) {
      value = text.toDouble(&isValid);
    }
  }
  if (!isValid || !property.write(value)) qmlEngine(this)->throwError("The value does not fit the property " + name);
}

void LogicComponentBase::logError(QString const& text) const { Log::Error("Logic", u"{0}", text); }

}  // namespace Kavrel::Orvo

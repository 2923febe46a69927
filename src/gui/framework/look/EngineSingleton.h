#pragma once

#include <QQmlEngine>
#include <QVariant>

namespace Kavrel::Orvo {

// C++ objects that views reach by name as QML singletons. Each engine has its own: the owner provides them before the
// first view loads and keeps them until the engine is destroyed. The class declares QML_SINGLETON, has no default
// constructor and a static `create` that returns Provided<Class>(engine).
template <class T>
void Provide(QQmlEngine& engine, T& object) {
  QJSEngine::setObjectOwnership(&object, QJSEngine::CppOwnership);
  engine.setProperty(T::staticMetaObject.className(), QVariant::fromValue<QObject*>(&object));
}

template <class T>
T* Provided(QQmlEngine* engine) {
  return qobject_cast<T*>(engine->property(T::staticMetaObject.className()).template value<QObject*>());
}

}  // namespace Kavrel::Orvo

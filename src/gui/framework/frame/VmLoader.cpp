#include "gui/framework/frame/VmLoader.h"

#include <QMetaClassInfo>
#include <QQmlComponent>
#include <QQmlEngine>

#include "foundation/Log.h"

namespace Kavrel::Orvo {

QUrl VmLoader::ViewOf(QObject const* viewModel) {
  QMetaObject const* const type = viewModel->metaObject();
  int const info = type->indexOfClassInfo("View");
  return info < 0 ? QUrl() : QUrl(QString("qrc:/qt/qml/") + type->classInfo(info).value());
}

void VmLoader::SetVm(QObject* viewModel) {
  if (viewModel == m_Vm && (viewModel || !m_Item)) return;
  Unload();
  m_Vm = viewModel;
  if (m_Vm) Load();
  Q_EMIT VmChanged();
}

void VmLoader::Load() {
  QQmlComponent component(qmlEngine(this), ViewOf(m_Vm));
  m_Context = new QQmlContext(qmlContext(this), this);
  connect(m_Vm, &QObject::destroyed, m_Context, [self = QPointer(this), context = m_Context.get()] {
    bool const isShown = self && self->m_Context == context;
    delete context;
    if (isShown) self->SetVm(nullptr);
  });
  // Qt crashes when it creates an object of a component that has errors.
  QObject* const view =
      component.isReady() ? component.createWithInitialProperties({{"vm", QVariant::fromValue(m_Vm.get())}}, m_Context)
                          : nullptr;
  m_Item = qobject_cast<QQuickItem*>(view);
  if (!m_Item) {
    delete view;
    Log::Error("VmLoader", u"No view for {0}: {1}", m_Vm->metaObject()->className(), component.errorString());
    return;
  }
  m_Item->setParent(this);
  m_Item->setParentItem(this);
  connect(m_Item, &QQuickItem::implicitWidthChanged, this, &VmLoader::TakeImplicitSize);
  connect(m_Item, &QQuickItem::implicitHeightChanged, this, &VmLoader::TakeImplicitSize);
  TakeImplicitSize();
  m_Item->setSize(size());
}

// Delete later: the call may come from a button of the view.
void VmLoader::Unload() {
  if (m_Item) {
    m_Item->disconnect(this);
    m_Item->setParentItem(nullptr);
    m_Item->deleteLater();
  }
  if (m_Context) m_Context->deleteLater();
  m_Item = nullptr;
  m_Context = nullptr;
}

void VmLoader::TakeImplicitSize() { setImplicitSize(m_Item->implicitWidth(), m_Item->implicitHeight()); }

void VmLoader::geometryChange(QRectF const& newGeometry, QRectF const& oldGeometry) {
  QQuickItem::geometryChange(newGeometry, oldGeometry);
  if (m_Item) m_Item->setSize(newGeometry.size());
}

}  // namespace Kavrel::Orvo

#pragma once

#include <QPointer>
#include <QQmlContext>
#include <QQuickItem>

namespace Kavrel::Orvo {

// Shows a view model with the view that its class names, as a path that starts with the QML module:
//   VIEW("Orvo/Values/MeasurementPage.qml")
// The view has the view model as its property `vm`. It fills the loader; a loader without a size of its own takes the
// view's. Views are deleted later, so a view model that was shown must be too: QScopedPointer<MeasurementPageVM,
// QScopedPointerDeleteLater>. Destroying a shown view model at once leaves a view whose bindings no longer run.
class VmLoader : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QObject* vm READ Vm WRITE SetVm NOTIFY VmChanged)
  Q_PROPERTY(QQuickItem* item READ Item NOTIFY VmChanged)

 public:
  explicit VmLoader(QQuickItem* parent = nullptr) : QQuickItem(parent) {}
  ~VmLoader() override { Unload(); }

  // Empty when no class of the object's names a view.
  static QUrl ViewOf(QObject const* viewModel);

  QObject* Vm() const { return m_Vm; }
  void SetVm(QObject* viewModel);
  QQuickItem* Item() const { return m_Item; }

  Q_SIGNAL void VmChanged();

 protected:
  void geometryChange(QRectF const& newGeometry, QRectF const& oldGeometry) override;

 private:
  void Load();
  void Unload();
  void TakeImplicitSize();

  QPointer<QObject> m_Vm;
  QPointer<QQuickItem> m_Item;
  QPointer<QQmlContext> m_Context;
};

}  // namespace Kavrel::Orvo

#include "foundation/NotifyPropertyChangedBase.h"

#include <QMetaMethod>
#include <QMetaProperty>
#include <QPointer>
#include <stdexcept>

#include "foundation/Log.h"

namespace Kavrel::Orvo {

Subscription NotifyPropertyChangedBase::SubscribePropertyChanged(PropertyChangedHandler handler) {
  ConnectNotifySignals();
  if (!m_PropertyChanged.HasSubscribers()) OnPropertyChangedActivated();
  auto end = std::make_shared<Subscription>(m_PropertyChanged.Subscribe(std::move(handler)));
  return Subscription([self = QPointer(this), end] {
    end->Reset();
    if (self && !self->m_PropertyChanged.HasSubscribers()) self->OnPropertyChangedInactivated();
  });
}

Subscription NotifyPropertyChangedBase::SubscribePropertyChanged(char const* name, std::function<void()> handler) {
  if (!HasProperty(QLatin1StringView(name))) {
    throw std::invalid_argument(std::string(metaObject()->className()) + " has no property " + name);
  }
  return SubscribePropertyChanged([wanted = QByteArray(name), handler = std::move(handler)](auto&, auto changed) {
    if (changed == QLatin1StringView(wanted)) handler();
  });
}

void NotifyPropertyChangedBase::NotifyPropertyChanged(QLatin1StringView name) {
  if (TraceProperyChanged) {
    auto const value = property(name.data());
    QString const self = QString::fromLatin1(metaObject()->className());
    if (metaObject()->indexOfProperty(name.data()) < 0) {
      Log::Trace("NotifyPropertyChangedBase", u"{0}: {1} is not found!", self, QString(name));
    } else {
      Log::Trace("NotifyPropertyChangedBase", u"{0}: {1} = {2}", self, QString(name), value.toString());
    }
  }
  OnPropertyChanged(name);
}

void NotifyPropertyChangedBase::NotifyPropertiesChanged() {
  QMetaObject const* const type = metaObject();
  for (int i = type->propertyOffset(); i < type->propertyCount(); ++i) {
    NotifyPropertyChanged(type->property(i).name());
  }
}

void NotifyPropertyChangedBase::OnPropertyChanged(QLatin1StringView name) {
  QPointer const self(this);
  m_PropertyChanged(*this, name);
  if (!self) return;
  QMetaObject const* const type = metaObject();
  int const index = type->indexOfProperty(name.data());
  if (index < 0) {
    if (!HasProperty(name)) qWarning("%s has no property %s", type->className(), name.data());
    return;
  }
  auto const property = type->property(index);
  if (!property.hasNotifySignal()) return;
  int const outer = std::exchange(m_ReportedSignal, property.notifySignalIndex());
  property.notifySignal().invoke(this, Qt::DirectConnection);
  if (self) m_ReportedSignal = outer;
}

bool NotifyPropertyChangedBase::HasProperty(QLatin1StringView name) const {
  return metaObject()->indexOfProperty(name.data()) >= 0;
}

// Continues where the last call ended: a base class may subscribe in its constructor, before the subclass exists.
void NotifyPropertyChangedBase::ConnectNotifySignals() {
  static QMetaMethod const slot = staticMetaObject.method(staticMetaObject.indexOfSlot("OnNotifySignal()"));
  QMetaObject const* const type = metaObject();
  m_ConnectedProperties = std::max(m_ConnectedProperties, staticMetaObject.propertyCount());
  for (; m_ConnectedProperties < type->propertyCount(); ++m_ConnectedProperties) {
    auto const property = type->property(m_ConnectedProperties);
    if (property.hasNotifySignal()) connect(this, property.notifySignal(), this, slot, Qt::UniqueConnection);
  }
}

void NotifyPropertyChangedBase::OnNotifySignal() {
  int const signal = senderSignalIndex();
  if (std::exchange(m_ReportedSignal, -1) == signal) return;
  QPointer const self(this);
  QMetaObject const* const type = metaObject();
  for (int i = 0; self && i < type->propertyCount(); ++i) {
    auto const property = type->property(i);
    if (property.notifySignalIndex() == signal) m_PropertyChanged(*this, QLatin1StringView(property.name()));
  }
}

}  // namespace Kavrel::Orvo

#include "foundation/NotifyPropertyChangedBase.h"

#include <QMetaMethod>
#include <QMetaProperty>
#include <QPointer>

#include "foundation/Log.h"

namespace Kavrel::Orvo {

Subscription NotifyPropertyChangedBase::SubscribePropertyChanged(PropertyChangedHandler handler) {
  if (!m_PropertyChanged.HasSubscribers()) OnPropertyChangedActivated();
  auto end = std::make_shared<Subscription>(m_PropertyChanged.Subscribe(std::move(handler)));
  return Subscription([self = QPointer(this), end] {
    end->Reset();
    if (self && !self->m_PropertyChanged.HasSubscribers()) self->OnPropertyChangedInactivated();
  });
}

Subscription NotifyPropertyChangedBase::SubscribePropertyChanged(char const* name, std::function<void()> handler) {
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
  if (index >= 0) {
    auto const property = type->property(index);
    if (property.hasNotifySignal()) property.notifySignal().invoke(this, Qt::DirectConnection);
  }
  static auto const signal = QMetaMethod::fromSignal(&NotifyPropertyChangedBase::propertyChanged);
  if (self && isSignalConnected(signal)) Q_EMIT propertyChanged(QString(name));
}

}  // namespace Kavrel::Orvo

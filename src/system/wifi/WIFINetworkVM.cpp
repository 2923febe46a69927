#include "system/wifi/WIFINetworkVM.h"

#include <QVariantMap>

namespace Kavrel::Orvo {

WIFINetworkVM::WIFINetworkVM(WIFINetwork* network) : Network(network) {
  if (!network) return;
  SetIsExpanded(IsConnected());
  m_Changes = network->SubscribePropertyChanged([this](NotifyPropertyChangedBase&, QLatin1StringView name) {
    if (name == QLatin1StringView("ConnectionState") && IsConnected()) SetIsExpanded(true);
    Q_EMIT NetworkChanged();
  });
}

QVariantList WIFINetworkVM::Details() const {
  QVariantList pairs;
  if (!Network) return pairs;
  for (auto const& [key, value] : Network->Details.asKeyValueRange()) {
    pairs.append(QVariantMap{{"Key", key}, {"Value", value}});
  }
  return pairs;
}

}  // namespace Kavrel::Orvo

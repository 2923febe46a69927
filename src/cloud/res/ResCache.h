#pragma once

#include <QHash>
#include <QJsonObject>
#include <QStringList>
#include <optional>

#include "platform/Event.h"

namespace Kavrel::Orvo::Cirrane {

// Reads the frames of a RES connection and keeps the resources that they carry, by resource id. The gateway sends each
// resource once and then only its changes. Invalid frames are ignored.
class ResCache {
 public:
  // Returns the frame when it is the answer to a request.
  std::optional<QJsonObject> Read(QByteArray const& frame);
  void Clear();

  // Data values are unwrapped. Empty when there is no such resource.
  std::optional<QJsonObject> Model(QString const& rid) const;
  // The resource id of each item; an empty text for an item that is no reference.
  std::optional<QStringList> Collection(QString const& rid) const;

  // With the changed values; a dropped property is null.
  Event<QString const&, QJsonObject const&> ModelChanged;
  // A resource has arrived or was deleted, or a collection has gained or lost an item.
  Event<QString const&> ResourceChanged;
  // The gateway has ended a subscription, because access to the resource is no longer granted, or has deleted a whole
  // collection.
  Event<> Unsubscribed;

 private:
  void AddResources(QJsonObject const& set);
  void Apply(QString const& rid, QString const& event, QJsonObject const& data);
  void Forget(QString const& rid);

  QHash<QString, QJsonObject> m_Models;
  QHash<QString, QStringList> m_Collections;
};

}  // namespace Kavrel::Orvo::Cirrane

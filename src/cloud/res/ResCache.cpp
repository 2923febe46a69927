#include "cloud/res/ResCache.h"

#include <QJsonArray>
#include <QJsonDocument>

namespace Kavrel::Orvo::Cirrane {
namespace {

QJsonObject Unwrapped(QJsonObject values) {
  for (QString const& name : values.keys()) {
    QJsonObject const wrapper = values.value(name).toObject();
    if (wrapper.contains("data")) values.insert(name, wrapper.value("data"));
    if (wrapper.value("action") == "delete") values.insert(name, QJsonValue::Null);
  }
  return values;
}

}  // namespace

std::optional<QJsonObject> ResCache::Read(QByteArray const& frame) {
  QJsonObject const message = QJsonDocument::fromJson(frame).object();
  if (message.contains("id")) {
    AddResources(message["result"].toObject());
    return message;
  }
  QString const event = message["event"].toString();
  qsizetype const dot = event.lastIndexOf('.');
  if (dot > 0) Apply(event.first(dot), event.sliced(dot + 1), message["data"].toObject());
  return {};
}

void ResCache::Clear() {
  m_Models.clear();
  m_Collections.clear();
}

std::optional<QJsonObject> ResCache::Model(QString const& rid) const {
  return m_Models.contains(rid) ? std::optional(m_Models[rid]) : std::nullopt;
}

std::optional<QStringList> ResCache::Collection(QString const& rid) const {
  return m_Collections.contains(rid) ? std::optional(m_Collections[rid]) : std::nullopt;
}

void ResCache::AddResources(QJsonObject const& set) {
  QJsonObject const models = set["models"].toObject(), collections = set["collections"].toObject();
  for (QString const& rid : models.keys()) m_Models[rid] = Unwrapped(models[rid].toObject());
  for (QString const& rid : collections.keys()) {
    QStringList& items = m_Collections[rid] = {};
    for (QJsonValue const item : collections[rid].toArray()) items << item["rid"].toString();
  }
  for (QString const& rid : models.keys() + collections.keys()) ResourceChanged(rid);
  for (QString const& rid : set["errors"].toObject().keys()) Forget(rid);
}

void ResCache::Apply(QString const& rid, QString const& event, QJsonObject const& data) {
  if (event == "unsubscribe") return Unsubscribed();
  if (event == "delete") {
    bool const isList = m_Collections.contains(rid);
    Forget(rid);
    if (isList) Unsubscribed();
    return;
  }
  if (event == "change" || event == "add") AddResources(data);

  if (event == "change" && m_Models.contains(rid)) {
    QJsonObject const values = Unwrapped(data["values"].toObject());
    for (QString const& name : values.keys()) m_Models[rid].insert(name, values[name]);
    return ModelChanged(rid, values);
  }
  auto const items = m_Collections.find(rid);
  int const index = data["idx"].toInt(-1);
  if (items == m_Collections.end() || index < 0) return;
  if (event == "add" && index <= items->size())
    items->insert(index, data["value"]["rid"].toString());
  else if (event == "remove" && index < items->size())
    items->removeAt(index);
  else
    return;
  ResourceChanged(rid);
}

void ResCache::Forget(QString const& rid) {
  if (m_Models.remove(rid) || m_Collections.remove(rid)) ResourceChanged(rid);
}

}  // namespace Kavrel::Orvo::Cirrane

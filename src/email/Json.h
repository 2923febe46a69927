#pragma once

#include <QByteArrayList>
#include <QJsonArray>
#include <QJsonDocument>
#include <utility>

namespace Kavrel::Orvo {

// JSON text in UTF-8 whose keys keep their order; QJsonObject would sort them. Values are JSON text already.

inline QByteArray JsonString(QString const& text) {
  return QJsonDocument(QJsonArray{text}).toJson(QJsonDocument::Compact).sliced(1).chopped(1);
}

inline QByteArray JsonArray(QByteArrayList const& values) { return '[' + values.join(',') + ']'; }

inline QByteArray JsonObject(std::initializer_list<std::pair<char const*, QByteArray>> members) {
  QByteArrayList texts;
  for (auto const& [key, value] : members) texts << JsonString(key) + ':' + value;
  return '{' + texts.join(',') + '}';
}

}  // namespace Kavrel::Orvo

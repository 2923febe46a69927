#pragma once

#include <QXmlStreamReader>

namespace Kavrel::Orvo {

// Calls handle(name) for each child of the current element; what it leaves unread is skipped.
template <class Handler>
void EachChild(QXmlStreamReader& xml, Handler const& handle) {
  while (xml.readNextStartElement()) {
    handle(xml.name());
    if (xml.isStartElement()) xml.skipCurrentElement();
  }
}

inline double NumberAttribute(QXmlStreamReader const& xml, char const* name, double otherwise = 0) {
  bool isNumber = false;
  double const number = xml.attributes().value(QLatin1StringView(name)).toDouble(&isNumber);
  return isNumber ? number : otherwise;
}

inline bool FlagAttribute(QXmlStreamReader const& xml, char const* name, bool otherwise = false) {
  auto const text = xml.attributes().value(QLatin1StringView(name));
  return text.isEmpty() ? otherwise : text == u"1" || text == u"true";
}

}  // namespace Kavrel::Orvo

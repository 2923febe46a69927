#pragma once

#include <QXmlStreamAttributes>
#include <vector>

namespace Kavrel::Orvo {

// A node of a firmware file. The format addresses nodes by position and counts white space and comments, which
// QDomDocument would drop.
struct SwdlNode {
  QString Name;  // empty unless it is an element
  QXmlStreamAttributes Attributes;
  QString Text;  // of an element: the text directly in it
  std::vector<SwdlNode> Children;

  // Returns the root element. Throws SwdlError.
  static SwdlNode Load(QByteArray const& content);

  // Both throw SwdlError if there is no such child or attribute.
  SwdlNode const& Child(QString const& name) const;
  QString Attribute(QString const& name) const;
};

}  // namespace Kavrel::Orvo

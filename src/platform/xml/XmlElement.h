#pragma once

#include <QByteArray>
#include <QString>
#include <stdexcept>
#include <utility>
#include <vector>

class QXmlStreamReader;

namespace Kavrel::Orvo {

// A text is not the expected document. The message names the element, but never its content, which may be secret.
class XmlError : public std::runtime_error {
 public:
  explicit XmlError(QString const& message) : std::runtime_error(message.toStdString()) {}
  // The same error, with the name of the enclosing element added.
  XmlError Within(QString const& name) const { return XmlError(name + u'/' + QString::fromUtf8(what())); }
};

// The reader for a text from outside, which is taken as UTF-8 whatever it declares. Throws XmlError for what would block
// the reader, and for document types with their entities.
QXmlStreamReader ReadXml(QByteArray const& bytes);

// One element of a document, by local names. An element holds text or children, not both.
struct XmlElement {
  // Names the concrete class of a polymorphic value; written in a namespace of its own.
  static inline QString const RealType = QStringLiteral("realtype");

  QString Name;
  QString Text;
  std::vector<std::pair<QString, QString>> Attributes;
  std::vector<XmlElement> Children;

  QString const* Attribute(QStringView name) const;
  XmlElement const* Child(QStringView name) const;
  XmlElement& ChildOrNew(QString const& name);
  XmlElement& Append(QString const& name);
  // No attribute, no child and no text except white space: the form of an absent object.
  bool IsEmpty() const;

  // Reads UTF-8 text from anywhere: its size, depth and count of nodes are limited, document types and their entities
  // are refused. Throws XmlError.
  static XmlElement Parse(QByteArray const& bytes);
  // Characters that XML cannot hold are left out.
  QByteArray ToBytes() const;
};

}  // namespace Kavrel::Orvo

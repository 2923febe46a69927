#include "updates/firmware/SwdlNode.h"

#include <QXmlStreamReader>
#include <algorithm>

#include "platform/xml/XmlElement.h"
#include "updates/firmware/SwdlFileParser.h"

namespace Kavrel::Orvo {
namespace {

constexpr std::size_t MaxDepth = 16;
constexpr int MaxNodes = 500'000;

QXmlStreamReader ReaderFor(QByteArray const& content) {
  try {
    return ReadXml(content);
  } catch (XmlError const& error) {
    throw SwdlError(SwdlError::InvalidXml, QString("SWDL-file parse error! ") + error.what());
  }
}

}  // namespace

SwdlNode SwdlNode::Load(QByteArray const& content) {
  // Nothing may precede the root. This also keeps out document types with their entities.
  if (!content.startsWith("<swdlfile") && !content.startsWith("\xEF\xBB\xBF<swdlfile")) {
    throw SwdlError(SwdlError::InvalidFile, "Invalid SWDL-file");
  }
  QXmlStreamReader reader = ReaderFor(content);
  SwdlNode document;
  std::vector<SwdlNode*> open{&document};
  bool wasText = false;  // the reader may deliver one text in pieces
  for (int count = 0; !reader.atEnd(); ++count) {
    if (open.size() > MaxDepth || count > MaxNodes) throw SwdlError(SwdlError::InvalidFile, "Too many nodes");
    reader.readNext();
    SwdlNode& parent = *open.back();
    if (reader.isStartElement()) {
      parent.Children.push_back({reader.qualifiedName().toString(), reader.attributes(), {}, {}});
      open.push_back(&parent.Children.back());
    } else if (reader.isEndElement()) {
      open.pop_back();
    } else if (reader.isCharacters()) {
      parent.Text += reader.text();
      if (!wasText) parent.Children.emplace_back();
    } else if (reader.isComment() || reader.isProcessingInstruction()) {
      parent.Children.emplace_back();
    }
    wasText = reader.isCharacters();
  }
  if (reader.hasError()) throw SwdlError(SwdlError::InvalidXml, "SWDL-file parse error! " + reader.errorString());
  return std::move(document.Children.front());
}

SwdlNode const& SwdlNode::Child(QString const& name) const {
  auto const child = std::ranges::find(Children, name, &SwdlNode::Name);
  if (child == Children.end()) throw SwdlError(SwdlError::InvalidApplication, "Missing element: " + name);
  return *child;
}

QString SwdlNode::Attribute(QString const& name) const {
  if (!Attributes.hasAttribute(name)) throw SwdlError(SwdlError::InvalidApplication, "Missing attribute: " + name);
  return Attributes.value(name).toString();
}

}  // namespace Kavrel::Orvo

/*
 * Turns XML bytes into a tree of XmlElement and back. On the way in, ReadXml first scans the raw
 * bytes for what would block the stream reader, then hands it the decoded text, and TreeReader
 * builds the tree recursively under limits on depth and node count. On the way out, Write walks
 * the tree and Legal strips characters that XML cannot hold. Lookups in the tree are linear and
 * return pointers or references into its vectors.
 */
#include "platform/xml/XmlElement.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>
#include <algorithm>

namespace Kavrel::Orvo {
namespace {

qsizetype constexpr MaxBytes = 64 << 20;
// Counts elements and attributes together, over the whole document.
int constexpr MaxNodes = 1'000'000;
// Bounds the recursion of ReadElement, and with it the stack that a parsed tree needs when it is
// written.
int constexpr MaxDepth = 100;
int constexpr MaxAttributes = 256;  // of one element

// Used for writing only. Reading keeps just local names, so a realtype attribute from another
// namespace is found as well.
QString const RealTypeNamespace = QStringLiteral("urn:kavrel:orvo:types");

// Serves one call of Read, since the stream and the node count are used up by it.
class TreeReader {
 public:
  explicit TreeReader(QByteArray const& bytes) : m_Reader(ReadXml(bytes)) {}

  XmlElement Read() {
    XmlElement root;
    // Without a root nothing is read here, and the error shows up below. The loop that follows
    // runs to the end of the text, so that a fault after the root's end tag is reported too.
    if (m_Reader.readNextStartElement()) ReadElement(root, 1);
    while (!m_Reader.atEnd()) m_Reader.readNext();
    if (m_Reader.hasError()) {
      throw XmlError(QStringLiteral("line %1: %2").arg(m_Reader.lineNumber()).arg(m_Reader.errorString()));
    }
    return root;
  }

 private:
  void ReadElement(XmlElement& element, int depth) {
    element.Name = m_Reader.name().toString();
    auto const attributes = m_Reader.attributes();
    m_Nodes += 1 + static_cast<int>(attributes.size());
    // Checked before the attributes are copied and before any child is read, so an excessive
    // document stops early.
    if (depth > MaxDepth || m_Nodes > MaxNodes) throw XmlError(QStringLiteral("too deep or too many elements"));
    element.Attributes.reserve(static_cast<std::size_t>(attributes.size()));
    for (auto const& attribute : attributes) {
      element.Attributes.emplace_back(attribute.name().toString(), attribute.value().toString());
    }
    // After a syntax error atEnd() is true, so every level of the recursion returns and Read
    // throws with the line number.
    while (!m_Reader.atEnd()) {
      switch (m_Reader.readNext()) {
        case QXmlStreamReader::StartElement:
          // The reference to the new child stays valid during the call, because deeper levels only
          // add to that child's own vector.
          ReadElement(element.Children.emplace_back(), depth + 1);
          break;
        case QXmlStreamReader::Characters:
          // One text can arrive in several pieces, for example around a comment or a CDATA
          // section, so they are joined.
          element.Text += m_Reader.text();
          break;
        case QXmlStreamReader::EndElement:
          // Drops the indentation between children. An element without children keeps its white
          // space, which IsEmpty disregards.
          if (!element.Children.empty()) element.Text.clear();
          return;
        default:
          break;
      }
    }
  }

  QXmlStreamReader m_Reader;
  int m_Nodes = 0;
};

// The stream writer drops a whole text that holds one illegal character.
QString Legal(QString text) {
  auto const isIllegal = [](QChar c) { return (c < u' ' && c != u'\t' && c != u'\n' && c != u'\r') || c >= u'\xFFFE'; };
  // Text without surrogates or illegal characters, the usual case, is returned unchanged.
  // Surrogates need the slower loop because only a complete pair is legal.
  bool const hasSurrogates = std::ranges::any_of(text, [](QChar c) { return c.isSurrogate(); });
  if (!hasSurrogates && std::ranges::none_of(text, isIllegal)) return text;
  QString result;
  for (qsizetype i = 0; i < text.size(); ++i) {
    // Appends both halves and moves i past the first; the loop then steps past the second. A lone
    // half fails both branches and is left out.
    if (text[i].isHighSurrogate() && i + 1 < text.size() && text[i + 1].isLowSurrogate()) {
      result += text[i++];
      result += text[i];
    } else if (!text[i].isSurrogate() && !isIllegal(text[i])) {
      result += text[i];
    }
  }
  return result;
}

void Write(XmlElement const& element, QXmlStreamWriter& writer) {
  writer.writeStartElement(element.Name);
  for (auto const& [name, value] : element.Attributes) {
    if (name == XmlElement::RealType)
      writer.writeAttribute(RealTypeNamespace, name, Legal(value));
    else
      writer.writeAttribute(name, Legal(value));
  }
  if (!element.Text.isEmpty()) writer.writeCharacters(Legal(element.Text));
  for (XmlElement const& child : element.Children) Write(child, writer);
  writer.writeEndElement();
}

// The stream reader compares each attribute of a tag with all others, so a tag with a million of them would block it
// for hours. This walk over the bytes refuses such a text, and document types, before the reader sees them.
void CheckXml(QByteArray const& bytes) {
  if (bytes.size() > MaxBytes) throw XmlError(QStringLiteral("too large"));
  if (bytes.contains('\0')) throw XmlError(QStringLiteral("not UTF-8"));
  // Gives the position of the end mark, or the size of the text if it is missing, which ends the
  // outer loop. None of the marks contains '<', so the search can resume at the mark itself.
  auto const skip = [&bytes](qsizetype from, char const* end) {
    qsizetype const found = bytes.indexOf(end, from);
    return found < 0 ? bytes.size() : found;
  };
  for (qsizetype i = bytes.indexOf('<'); i >= 0 && i < bytes.size(); i = bytes.indexOf('<', i)) {
    QByteArrayView const rest = QByteArrayView(bytes).sliced(i);
    // Comments and CDATA also begin with "<!", so they must be recognised before the branch that
    // refuses document types. The search starts after the four opening characters, or the dashes
    // of "<!-->" would count as its end.
    if (rest.startsWith("<!--"))
      i = skip(i + 4, "-->");
    else if (rest.startsWith("<![CDATA["))
      i = skip(i, "]]>");
    else if (rest.startsWith("<?"))
      i = skip(i, "?>");
    else if (rest.startsWith("<!"))
      throw XmlError(QStringLiteral("document types are refused"));
    else {
      // Counts quoted values, one for each attribute, so the 257th in a tag throws. Jumping from
      // quote to matching quote also keeps a '>' inside a value from ending the tag: <a b='>'
      // c="x"> counts two.
      int values = 0;
      for (++i; i < bytes.size() && bytes[i] != '>'; ++i) {
        if (bytes[i] != '"' && bytes[i] != '\'') continue;
        if (++values > MaxAttributes) throw XmlError(QStringLiteral("too many attributes"));
        i = bytes.indexOf(bytes[i], i + 1);
        if (i < 0) return;  // incomplete; the reader reports it
      }
    }
  }
}

}  // namespace

// A declared encoding could make the reader see tags where the check sees none, so it gets the decoded text.
QXmlStreamReader ReadXml(QByteArray const& bytes) {
  CheckXml(bytes);
  return QXmlStreamReader(QString::fromUtf8(bytes));
}

QString const* XmlElement::Attribute(QStringView name) const {
  // With equal names the first one wins. The pointer is valid only while the vector is unchanged.
  auto const found =
      std::ranges::find(Attributes, name, [](auto const& attribute) { return QStringView(attribute.first); });
  return found != Attributes.end() ? &found->second : nullptr;
}

XmlElement const* XmlElement::Child(QStringView name) const {
  auto const found = std::ranges::find(Children, name, [](auto const& child) { return QStringView(child.Name); });
  return found != Children.end() ? &*found : nullptr;
}

XmlElement& XmlElement::ChildOrNew(QString const& name) {
  auto const found = std::ranges::find(Children, name, &XmlElement::Name);
  return found != Children.end() ? *found : Append(name);
}

XmlElement& XmlElement::Append(QString const& name) {
  // Adding another child to the same parent may move its children, so the returned reference must
  // not be kept beyond that.
  XmlElement& child = Children.emplace_back();
  child.Name = name;
  return child;
}

bool XmlElement::IsEmpty() const {
  return Attributes.empty() && Children.empty() && QStringView(Text).trimmed().isEmpty();
}

XmlElement XmlElement::Parse(QByteArray const& bytes) {
  return TreeReader(bytes).Read();
}

QByteArray XmlElement::ToBytes() const {
  QByteArray bytes;
  QXmlStreamWriter writer(&bytes);
  writer.setAutoFormatting(true);
  writer.setAutoFormattingIndent(2);
  writer.writeStartDocument();
  // Comes before the root is started, so the root carries the declaration and each realtype below
  // it can use the one prefix.
  writer.writeNamespace(RealTypeNamespace, QStringLiteral("type"));
  Write(*this, writer);
  writer.writeEndDocument();
  return bytes;
}

}  // namespace Kavrel::Orvo

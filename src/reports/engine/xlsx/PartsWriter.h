#pragma once

#include "platform/CompositeFormat.h"
#include "platform/Zip.h"

namespace Kavrel::Orvo {

#define OFFICE_FORMATS "http://schemas.openxmlformats.org/"

// The links from one part of a workbook file to others.
class PartLinks {
 public:
  // Gives the id by which the part's text refers to the target.
  QString Add(char const* type, QString const& target) {
    QString const id = Format(u"rId{0}", ++m_Count);
    m_Xml += Format(uR"(<Relationship Id="{0}" Type="{1}{2}" Target="{3}"/>)", id, OFFICE_FORMATS, type, target);
    return id;
  }
  QString const& Xml() const { return m_Xml; }

 private:
  QString m_Xml;
  int m_Count = 0;
};

// Collects the parts of a workbook file.
class PartsWriter {
 public:
  void Add(QString const& name, char const* type, QString const& xml) {
    m_Types +=
        Format(uR"(<Override PartName="/{0}" ContentType="application/vnd.openxmlformats-{1}+xml"/>)", name, type);
    m_Parts.emplace_back(name, Encoded(xml));
  }
  // The links of a part; an empty name: of the file itself.
  void AddLinks(QString const& part, PartLinks const& links) {
    qsizetype const folder = part.lastIndexOf('/') + 1;
    m_Parts.emplace_back(part.left(folder) + "_rels/" + part.mid(folder) + ".rels",
                         Encoded(Format(uR"(<Relationships xmlns="{0}package/2006/relationships">{1}</Relationships>)",
                                        OFFICE_FORMATS, links.Xml())));
  }
  void AddPicture(QString const& name, QByteArray const& data) { m_Parts.emplace_back(name, data); }

  void Write(QString const& path) const {
    static constexpr QStringView Types =
        uR"(<Types xmlns="{0}package/2006/content-types">
<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>
<Default Extension="png" ContentType="image/png"/><Default Extension="jpeg" ContentType="image/jpeg"/>{1}</Types>)";
    ZipWriter archive;
    archive.Add("[Content_Types].xml", Encoded(Format(Types, OFFICE_FORMATS, m_Types)));
    for (auto const& [name, content] : m_Parts) archive.Add(name, content);
    archive.Write(path);
  }

 private:
  static QByteArray Encoded(QString const& xml) {
    return "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\n" + xml.toUtf8();
  }

  std::vector<std::pair<QString, QByteArray>> m_Parts;
  QString m_Types;
};

}  // namespace Kavrel::Orvo

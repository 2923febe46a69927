#pragma once

#include <QStringList>

#include "platform/Zip.h"
#include "platform/xml/XmlTable.h"

namespace Kavrel::Orvo {

// The tags of a measurement, kept beside its document. No tag occurs twice.
struct MeasurementMeta {
  QStringList Tags;

  // The path of the tag file of a plain document.
  static QString PathBeside(QString const& documentPath);
};
void DescribeXml(XmlTable<MeasurementMeta>& xml);

// The tags of a measurement file without its document; empty when the archive is not a measurement.
std::optional<MeasurementMeta> ZipMeta(ZipReader const& archive);

}  // namespace Kavrel::Orvo

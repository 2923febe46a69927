#pragma once

#include <QStringList>

#include "platform/Zip.h"
#include "platform/xml/XmlTable.h"

namespace Kavrel::Orvo {

// The tags of a measurement, kept beside its document. None is there twice.
struct MeasurementMeta {
  QStringList Tags;

  // Where the tags of a plain document lie.
  static QString PathBeside(QString const& documentPath);
};
void DescribeXml(XmlTable<MeasurementMeta>& xml);

// The tags of a measurement file without its document; none when the archive is no measurement.
std::optional<MeasurementMeta> ZipMeta(ZipReader const& archive);

}  // namespace Kavrel::Orvo

#include "persistence/document/MeasurementMeta.h"

#include <QFileInfo>

#include "foundation/Log.h"
#include "foundation/types/ProgramTypeExtensions.h"

namespace Kavrel::Orvo {
namespace {

qint64 constexpr MaxMetaBytes = 1 << 20;

void SetTags(MeasurementMeta& meta, QStringList tags) {
  tags.removeDuplicates();
  meta.Tags = std::move(tags);
}

}  // namespace

QString MeasurementMeta::PathBeside(QString const& documentPath) {
  QFileInfo const document(documentPath);
  return document.path() + "/meta_" + document.fileName();
}

void DescribeXml(XmlTable<MeasurementMeta>& xml) { xml.List("Tags", &MeasurementMeta::Tags, "Tag", SetTags); }

std::optional<MeasurementMeta> ZipMeta(ZipReader const& archive) {
  if (archive.Contains(u"meta.xml")) {
    try {
      return FromXml<MeasurementMeta>(archive.Read(u"meta.xml", MaxMetaBytes));
    } catch (std::exception const& exception) {
      Log::Exception("SaveLoadHandler", exception);
    }
  }
  // The first versions wrote the program's name as the comment of the first entry.
  if (archive.Entries().empty()) return {};
  QString const tag = '@' + archive.Entries().front().Comment;
  return AsProgramType(tag) ? std::optional(MeasurementMeta{{tag}}) : std::nullopt;
}

}  // namespace Kavrel::Orvo

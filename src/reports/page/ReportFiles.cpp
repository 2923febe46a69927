#include "reports/page/ReportFiles.h"

#include <QFile>
#include <QRegularExpression>
#include <QScopeGuard>
#include <algorithm>
#include <mutex>

#include "gui/controls/pdf/PdfRenderer.h"
#include "persistence/files/FileNames.h"
#include "persistence/files/Storage.h"
#include "platform/Files.h"
#include "reports/ExcelReport.h"

namespace Kavrel::Orvo {

QString ReportFileName(QString const& name) {
  // Some scripts are spelt with the joiners U+200C and U+200D.
  static QRegularExpression const backslashOrControl(QStringLiteral("(?![\\x{200C}\\x{200D}])[\\\\\\p{Cc}\\p{Cf}]"));
  QString plain = ReplaceIllegalCharacters(name.trimmed(), "_").replace(backslashOrControl, "_");
  // File systems allow 255 bytes; a number, the extension and ".part" are added.
  constexpr int MaxBytes = 200;
  plain.truncate(MaxBytes);
  while (plain.toUtf8().size() > MaxBytes || (!plain.isEmpty() && plain.back().isHighSurrogate())) plain.chop(1);
  return plain.isEmpty() ? QStringLiteral("_") : plain;
}

QString SharedReportsFolder(Storage const& storage) { return storage.GetPath(Location::Root) + "/SharedReports"; }

void ReportFiles::Write(ExcelReport const& report) {
  static std::mutex cacheMutex;
  static int newestNumber = 0;
  std::lock_guard const lock(cacheMutex);
  if (Number < newestNumber) {
    CachePath += "_late";
    KeepsCache = false;
  }
  newestNumber = std::max(newestNumber, Number);
  auto removeCache = qScopeGuard([this] {
    QFile::remove(CachePath + ".pdf");
    QFile::remove(CachePath + ".xlsx");
  });

  QString const spreadsheet = report.Save(CachePath);
  QString const pdf = CachePath + ".pdf";
  auto const pages = report.SaveAsPdf(CachePath);
  Document = std::make_shared<PdfRenderer>(pdf, pages);  // keeps the file open, so it can be removed or replaced
  if (!Document->IsValid()) throw FileError(pdf, QStringLiteral("PdfRenderer.IsValid == false"));
  if (!SaveName.isEmpty()) {
    bool const isPdf = Format == ReportFormat::Pdf;
    SavedPath = TakeUniqueFilePath(SaveFolder, ReportFileName(SaveName) + (isPdf ? ".pdf" : ".xlsx"), "_");
    if (Saving) Saving(SavedPath);
    CopyFileSafely(isPdf ? pdf : spreadsheet, SavedPath);
  }
  if (KeepsCache) removeCache.dismiss();
}

}  // namespace Kavrel::Orvo

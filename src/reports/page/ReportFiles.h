#pragma once

#include <QString>
#include <functional>
#include <memory>

namespace Kavrel::Orvo {

class ExcelReport;
class PdfRenderer;
class Storage;

enum class ReportFormat { Excel, Pdf };

// A name that a user typed or that came with an imported measurement, as a plain file name without extension.
QString ReportFileName(QString const& name);

// The folder for the copies of reports that are shared: the receiver sees the file's name. It is removed at start-up,
// when no e-mail or copy can need them any more.
QString SharedReportsFolder(Storage const& storage);

// The disk work for one report; it runs on a worker thread.
struct ReportFiles {
  QString CachePath{};  // of the latest report's two files, without extension
  // With a name, the file of this format is copied into the folder. An existing file there is never replaced.
  QString SaveName{}, SaveFolder{};
  ReportFormat Format = ReportFormat::Pdf;
  std::function<void(QString const& path)> Saving{};  // called before that file appears
  bool KeepsCache = true;  // false for a signed report

  // Writes, opens and copies. Throws when a step fails; the cached files are then removed.
  void Write(ExcelReport const& report);
  std::shared_ptr<PdfRenderer> Document{};
  QString SavedPath{};

  // Counts the reports. The worker of a page that was left can be late: it must not replace a newer report.
  static inline int LastNumber = 0;  // main thread
  int const Number = ++LastNumber;
};

}  // namespace Kavrel::Orvo

#include "reports/TemplateManager.h"

#include <QDirIterator>
#include <algorithm>
#include <limits>

#include "foundation/Log.h"
#include "platform/EnumName.h"
#include "platform/Files.h"

namespace Kavrel::Orvo {
namespace {

constexpr qint64 MaxFileSize = 64 << 20;

int SortOrder(ExcelTemplate const& report) {
  static QStringList const order = {"default", "advanced", "basic", "offsetandangle", "values"};
  qsizetype const place = order.indexOf(report.FileName.section('-', 2, 2).toLower());
  return place < 0 ? std::numeric_limits<int>::min() : static_cast<int>(place);
}

}  // namespace

Workbook ExcelTemplate::Content() const { return Workbook::Load(ReadFile(Path, MaxFileSize), FileName + ".xlsx"); }

TemplateManager::TemplateManager(QString const& folder) : m_Folder(folder) {
  QStringList paths;
  QDirIterator files(folder, {"*.xlsx"}, QDir::Files, QDirIterator::Subdirectories);
  while (files.hasNext()) paths.push_back(files.next());
  paths.sort();
  for (QString const& path : paths) AddFile(path);
}

void TemplateManager::AddFile(QString const& path) {
  QString const name = QFileInfo(path).completeBaseName();
  if (name.startsWith('_') || name.startsWith('~')) return;
  QStringList const fields = name.split('-');
  auto const program = EnumFromName<ProgramType>(fields.first(), Qt::CaseInsensitive);
  if (!program) return Log::Error(MODULE, u"{0} is for no program", path);
  if (fields.size() > 1) m_ReportTemplates[*program].push_back({name, fields[1], path});
}

std::vector<ExcelTemplate> TemplateManager::GetTemplates(ProgramType program) const {
  auto const found = m_ReportTemplates.find(program);
  if (found == m_ReportTemplates.end()) return {};
  auto templates = found->second;
  std::ranges::stable_sort(templates, {}, SortOrder);
  return templates;
}

ExcelTemplate const& TemplateManager::GetTemplate(QString const& fileName) const {
  for (auto const& [program, templates] : m_ReportTemplates)
    for (ExcelTemplate const& report : templates)
      if (report.FileName.compare(fileName, Qt::CaseInsensitive) == 0) return report;
  throw std::invalid_argument("there is no report template " + fileName.toStdString());
}

}  // namespace Kavrel::Orvo

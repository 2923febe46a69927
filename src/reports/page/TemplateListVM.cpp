#include "reports/page/TemplateListVM.h"

#include <QFile>

#include "persistence/session/SessionManager.h"

namespace Kavrel::Orvo {

TemplateVM::TemplateVM(ExcelTemplate report, QString const& folder) : Template(std::move(report)) {
  QString const path = folder + "/Thumbnails/" + Template.FileName + "_thumbnail.png";
  if (QFile::exists(path)) m_Thumbnail = QUrl::fromLocalFile(path);
}

bool TemplateListVM::Update() {
  bool const hasChanged = UpdateList();
  UpdateNames();
  return hasChanged;
}

void TemplateListVM::UpdateNames() {
  for (auto const& entry : Templates) entry->UpdateName(m_Context.Lexicon);
}

bool TemplateListVM::UpdateList() {
  std::vector<ExcelTemplate> const offered = m_Manager->GetTemplates(m_ProgramType);
  SetHasMultipleReportTemplates(offered.size() > 1 && m_Manager->CanSelectReportLayout());
  if (std::ranges::equal(offered, Templates, {}, &ExcelTemplate::FileName, &TemplateVM::FileName)) return false;

  Select(nullptr);
  Templates.Clear();
  for (ExcelTemplate const& report : offered) Templates.Add(std::make_unique<TemplateVM>(report, Folder()));
  QString layout = m_Context.Sessions.CurrentSession()->Measurement.ReportLayout;
  if (layout.isEmpty()) layout = m_Context.Settings.TryGetDefaultReportLayout(m_ProgramType);
  TemplateVM* const preferred = Find(layout, Qt::CaseSensitive);
  Select(preferred ? preferred : Templates.At(0));
  return true;
}

TemplateVM* TemplateListVM::Find(QString const& fileName, Qt::CaseSensitivity sensitivity) const {
  for (auto const& entry : Templates)
    if (entry->FileName().compare(fileName, sensitivity) == 0) return entry.get();
  return nullptr;
}

void TemplateListVM::Select(TemplateVM* entry) {
  for (auto const& other : Templates) other->SetIsSelected(other.get() == entry);
  SetSelectedTemplate(entry);
}

void TemplateListVM::Choose(QString const& fileName) {
  TemplateVM* const entry = Find(fileName, Qt::CaseInsensitive);
  if (!entry) return;
  Select(entry);
  Chosen();
  m_Context.Settings.SetDefaultReportLayout(m_ProgramType, entry->FileName());
}

}  // namespace Kavrel::Orvo

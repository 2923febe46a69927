#pragma once

#include <QUrl>

#include "gui/framework/ObjectListModel.h"
#include "gui/framework/ViewModelBase.h"
#include "reports/ReportContext.h"
#include "reports/TemplateManager.h"

namespace Kavrel::Orvo {

// One entry of the template list.
class TemplateVM : public VM {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QString FileName READ FileName CONSTANT)
  NOTIFIED_READONLY(QString, Name)
  // Empty when the template has no thumbnail.
  Q_PROPERTY(QUrl Thumbnail READ Thumbnail CONSTANT)
  NOTIFIED(bool, IsSelected)

 public:
  TemplateVM(ExcelTemplate report, QString const& folder);

  ExcelTemplate const Template;
  QString FileName() const { return Template.FileName; }
  void UpdateName(Lexicon const& lexicon) { SetName(Template.Name(lexicon)); }
  QUrl Thumbnail() const { return m_Thumbnail; }

 private:
  QUrl m_Thumbnail;
};

// The templates of a program and the chosen one; shown in the right sidebar.
class TemplateListVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Reports/TemplateList.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Templates READ GetTemplates CONSTANT)
  // Null when the program has no template.
  NOTIFIED_READONLY(Kavrel::Orvo::TemplateVM*, SelectedTemplate)
  NOTIFIED_READONLY(bool, HasMultipleReportTemplates)
  // With the template's file name as its parameter.
  COMMAND(SetTemplate, [this](QVariant const& fileName) { Choose(fileName.toString()); })

 public:
  TemplateListVM(ReportContext const& context, ProgramType programType, std::unique_ptr<TemplateManager> manager)
      : m_Context(context), m_ProgramType(programType), m_Manager(std::move(manager)) {}

  ObjectListModel<TemplateVM> Templates;
  QString const& Folder() const { return m_Manager->Folder(); }
  // Asks the manager again. Returns true when the list has changed; the selection is then the measurement's template,
  // else the user's default, else the first.
  bool Update();
  void UpdateNames();  // after a change of the language
  // The user chose a template.
  Event<> Chosen;

 private:
  ObjectListModelBase* GetTemplates() { return &Templates; }
  bool UpdateList();
  TemplateVM* Find(QString const& fileName, Qt::CaseSensitivity sensitivity) const;
  void Select(TemplateVM* entry);
  void Choose(QString const& fileName);

  ReportContext const& m_Context;
  ProgramType const m_ProgramType;
  std::unique_ptr<TemplateManager> const m_Manager;
};

}  // namespace Kavrel::Orvo

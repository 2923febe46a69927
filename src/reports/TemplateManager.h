#pragma once

#include <map>

#include "foundation/texts/Lexicon.h"
#include "foundation/types/Enumerations.h"
#include "reports/engine/Workbook.h"

namespace Kavrel::Orvo {

// A report template of the application. Its file name describes it: "Shaft-FullReport-default.xlsx" is for the
// shaft program, is called by the text "FullReport", and comes first in the list.
struct ExcelTemplate {
  QString FileName;  // without its ending
  QString LocalizationKey;
  QString Path;

  // A template that was added to the application's has no text: its own word is its name.
  QString Name(Lexicon const& lexicon) const {
    return lexicon.Contains(LocalizationKey) ? lexicon[LocalizationKey] : LocalizationKey;
  }
  // Loaded again at each call. Throws FileError or ReportError.
  Workbook Content() const;
};

// The templates that come with the application, by program. Files whose names begin with "_" or "~" are parts of
// templates or leftovers. Programs derive from it to narrow the choice.
class TemplateManager {
 public:
  static constexpr char const* MODULE = "TemplateManager";

  // Searches the folder and those below it; files with other names than above are logged and left out.
  explicit TemplateManager(QString const& folder);
  virtual ~TemplateManager() = default;

  QString const& Folder() const { return m_Folder; }
  // In the order of the list: default, advanced, basic, offset and angle, values. Templates with none of these words in
  // their names come first.
  virtual std::vector<ExcelTemplate> GetTemplates(ProgramType program) const;
  // Whether the user may choose.
  virtual bool CanSelectReportLayout() const { return true; }

  // In any letter case; throws std::invalid_argument when there is none.
  ExcelTemplate const& GetTemplate(QString const& fileName) const;

 private:
  void AddFile(QString const& path);

  QString m_Folder;
  std::map<ProgramType, std::vector<ExcelTemplate>> m_ReportTemplates;
};

}  // namespace Kavrel::Orvo

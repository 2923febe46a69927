#pragma once

#include "gui/framework/ViewModelBase.h"
#include "gui/help/LogItems.h"

namespace Kavrel::Orvo {

class Lexicon;

enum class TableSort {
  TimeAscending,
  TimeDescending,
  LogLevelAscending,
  LogLevelDescending,
  ModuleAscending,
  ModuleDescending
};

// A table of the log lines in memory. They are read again whenever the user changes what is shown.
class LogWindowViewModel : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Help/LogWindow.qml")
  NOTIFIED(bool, ShowErrors, true)
  NOTIFIED(bool, ShowWarnings, true)
  NOTIFIED(bool, ShowDebug)
  NOTIFIED(bool, ShowInfo)
  NOTIFIED(bool, ShowTraces)
  NOTIFIED(bool, ShowEngineEvents, true)
  // Searched in the message and the module, in any letter case.
  NOTIFIED(QString, Filter)
  // The lines that pass the filter, also of a level that is hidden.
  NOTIFIED_READONLY(int, ErrorCount)
  NOTIFIED_READONLY(int, WarningCount)
  NOTIFIED_READONLY(int, DebugCount)
  NOTIFIED_READONLY(int, InfoCount)
  NOTIFIED_READONLY(int, TracesCount)
  NOTIFIED_READONLY(QString, TimeHeader)
  NOTIFIED_READONLY(QString, LogLevelHeader)
  NOTIFIED_READONLY(QString, ModuleHeader)
  Q_PROPERTY(Kavrel::Orvo::LogItems* Logs READ GetLogs CONSTANT)
  COMMAND(ToggleTimeSort, [this] { Toggle(TableSort::TimeDescending, TableSort::TimeAscending); })
  COMMAND(ToggleLogLevelSort, [this] { Toggle(TableSort::LogLevelDescending, TableSort::LogLevelAscending); })
  COMMAND(ToggleModuleSort, [this] { Toggle(TableSort::ModuleDescending, TableSort::ModuleAscending); })
  COMMAND(ResetLog, [this] { Clear(); })

 public:
  explicit LogWindowViewModel(Lexicon const& lexicon);

  LogItems Logs;

 private:
  LogItems* GetLogs() { return &Logs; }
  void Toggle(TableSort first, TableSort second);
  void Clear();
  void Refresh();
  std::vector<LogLine> FilterLog(std::vector<LogLine> lines) const;
  void SortLogItems(std::vector<LogLine>& lines) const;

  Lexicon const& m_Lexicon;
  TableSort m_TableSort = TableSort::TimeDescending;
};

}  // namespace Kavrel::Orvo

#include "gui/help/LogWindowViewModel.h"

#include "foundation/texts/Lexicon.h"

namespace Kavrel::Orvo {

// In the table, Info ranks below Debug.
static int LogLevelToInt(LogLevel level) {
  return level == LogLevel::Info ? 1 : level == LogLevel::Debug ? 2 : static_cast<int>(level);
}

LogWindowViewModel::LogWindowViewModel(Lexicon const& lexicon) : m_Lexicon(lexicon) {
  using Self = LogWindowViewModel;
  for (auto const changed :
       {&Self::ShowErrorsChanged, &Self::ShowWarningsChanged, &Self::ShowDebugChanged, &Self::ShowInfoChanged,
        &Self::ShowTracesChanged, &Self::ShowEngineEventsChanged, &Self::FilterChanged}) {
    connect(this, changed, this, &Self::Refresh);
  }
  Refresh();
}

void LogWindowViewModel::Toggle(TableSort first, TableSort second) {
  m_TableSort = m_TableSort == first ? second : first;
  Refresh();
}

void LogWindowViewModel::Clear() {
  Log::ResetLog();
  Refresh();
}

void LogWindowViewModel::Refresh() {
  std::vector<LogLine> shown;
  auto const add = [&](LogLevel level, bool isShown) {
    std::vector<LogLine> const lines = FilterLog(Log::GetLog(level));
    if (isShown) shown.insert(shown.end(), lines.begin(), lines.end());
    return static_cast<int>(lines.size());
  };
  SetErrorCount(add(LogLevel::Error, ShowErrors()));
  SetWarningCount(add(LogLevel::Warn, ShowWarnings()));
  SetDebugCount(add(LogLevel::Debug, ShowDebug()));
  SetInfoCount(add(LogLevel::Info, ShowInfo()));
  SetTracesCount(add(LogLevel::Trace, ShowTraces()));
  SortLogItems(shown);
  Logs.Reset(std::move(shown));

  using enum TableSort;
  auto const arrow = [this](TableSort up, TableSort down) {
    return QString(m_TableSort == up ? "▲" : m_TableSort == down ? "▼" : "");
  };
  SetTimeHeader(m_Lexicon["LogWindow_Time"] + ' ' + arrow(TimeAscending, TimeDescending));
  SetLogLevelHeader(m_Lexicon["LogWindow_Level"] + ' ' + arrow(LogLevelAscending, LogLevelDescending));
  SetModuleHeader(m_Lexicon["LogWindow_Module"] + arrow(ModuleAscending, ModuleDescending));
}

std::vector<LogLine> LogWindowViewModel::FilterLog(std::vector<LogLine> lines) const {
  std::erase_if(lines, [this](LogLine const& line) {
    if (!ShowEngineEvents() && line.Module == Log::EngineModule) return true;
    return !Filter().isEmpty() && !line.Text.contains(Filter(), Qt::CaseInsensitive) &&
           !line.Module.contains(Filter(), Qt::CaseInsensitive);
  });
  return lines;
}

void LogWindowViewModel::SortLogItems(std::vector<LogLine>& lines) const {
  using enum TableSort;
  auto const isLess = [this](LogLine const& a, LogLine const& b) {
    if (m_TableSort == TimeAscending || m_TableSort == TimeDescending) return a.Time < b.Time;
    if (m_TableSort == ModuleAscending || m_TableSort == ModuleDescending) {
      return a.Module.compare(b.Module, Qt::CaseInsensitive) < 0;
    }
    return LogLevelToInt(a.Level) < LogLevelToInt(b.Level);
  };
  bool const isDescending =
      m_TableSort == TimeDescending || m_TableSort == LogLevelDescending || m_TableSort == ModuleDescending;
  std::ranges::stable_sort(
      lines, [&](LogLine const& a, LogLine const& b) { return isDescending ? isLess(b, a) : isLess(a, b); });
}

}  // namespace Kavrel::Orvo

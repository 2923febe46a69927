#include <gtest/gtest.h>

#include <thread>

#include "foundation/AssetsManager.h"
#include "foundation/texts/Lexicon.h"
#include "gui/help/LogWindowViewModel.h"

namespace Kavrel::Orvo {
namespace {

TEST(LogWindowTest, FiltersCountsAndSorts) {
  Lexicon const texts(AssetsManager::Folder() + "/texts", "en-us");
  LogLevel const before = Log::MinLogLevel();
  Log::SetMinLogLevel(LogLevel::Trace);
  Log::ResetLog();
  auto const later = [] { std::this_thread::sleep_for(std::chrono::milliseconds(2)); };
  Log::Warn("Sidebar", u"w1");
  later();
  Log::Error("bus", u"e|inSIDE");
  later();
  Log::Warn(Log::EngineModule, u"w2");
  Log::Debug("Bus", u"d");
  Log::Info("Bus", u"i");
  Log::Trace("Bus", u"t");
  Log::SetMinLogLevel(before);

  LogWindowViewModel log(texts);
  auto const shown = [&log] {
    QStringList messages;
    for (LogLine const& line : log.Logs.Lines()) messages << line.Text;
    return messages.join(' ');
  };
  EXPECT_EQ(shown(), "w2 e|inSIDE w1");
  EXPECT_EQ(log.TimeHeader() + log.LogLevelHeader() + log.ModuleHeader(), "Time ▼Log Level Module");
  log.ToggleTimeSort()->Execute();
  EXPECT_EQ(shown(), "w1 e|inSIDE w2");
  log.SetFilter("side");
  EXPECT_EQ(shown(), "w1 e|inSIDE");
  log.SetShowWarnings(false);
  EXPECT_EQ(shown(), "e|inSIDE");
  EXPECT_EQ(log.WarningCount(), 1);

  log.SetFilter({});
  log.SetShowWarnings(true);
  log.SetShowDebug(true);
  log.SetShowInfo(true);
  log.SetShowTraces(true);
  log.ToggleModuleSort()->Execute();
  EXPECT_EQ(shown(), "w2 w1 e|inSIDE d i t");
  log.SetShowEngineEvents(false);
  log.ToggleLogLevelSort()->Execute();
  log.ToggleLogLevelSort()->Execute();
  EXPECT_EQ(shown(), "t i d w1 e|inSIDE");
  log.ResetLog()->Execute();
  EXPECT_EQ(shown(), "");
  EXPECT_EQ(log.ErrorCount(), 0);
}

}  // namespace
}  // namespace Kavrel::Orvo

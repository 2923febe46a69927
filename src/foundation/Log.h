#pragma once

#include <QString>
#include <atomic>
#include <exception>
#include <vector>

#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {

class LogEvents;

enum class LogLevel { Trace, Debug, Info, Warn, Error, Fatal, Off };

struct LogLine {
  QString Time;  // local, "yyyy-MM-dd HH:mm:ss.ffff"
  LogLevel Level;
  QString Module;
  QString Text;

  QString LevelName() const;  // such as "WARN"
};

// Diagnostic lines of the whole system: the module's name, a composite format and its arguments. From any thread. A
// text without arguments is written unchanged. Logging never throws. Lines go to the console and into memory, and
// between Enable and Disable also into the log file.
class Log {
 public:
  // Lines of each level that stay in memory.
  static constexpr std::size_t MaxLines = 2000;
  // The module name for Qt's own messages and for uncaught exceptions.
  static constexpr char const* EngineModule = "Velmor";

  template <class... Args>
  static void Trace(char const* module, QStringView format, Args const&... arguments) {
    Line(LogLevel::Trace, module, format, arguments...);
  }
  template <class... Args>
  static void Debug(char const* module, QStringView format, Args const&... arguments) {
    Line(LogLevel::Debug, module, format, arguments...);
  }
  template <class... Args>
  static void Info(char const* module, QStringView format, Args const&... arguments) {
    Line(LogLevel::Info, module, format, arguments...);
  }
  template <class... Args>
  static void Warn(char const* module, QStringView format, Args const&... arguments) {
    Line(LogLevel::Warn, module, format, arguments...);
  }
  template <class... Args>
  static void Error(char const* module, QStringView format, Args const&... arguments) {
    Line(LogLevel::Error, module, format, arguments...);
  }
  // The message comes directly before the exception's own text.
  static void Exception(char const* module, std::exception const& exception, QString const& message = {});
  static void Exception(char const* module, std::exception_ptr const& exception, QString const& message = {});

  static void SetMinLogLevel(LogLevel level) { s_Threshold = level; }
  static LogLevel MinLogLevel() { return s_Threshold; }

  // Opens the log file in the folder, receives Qt's messages, and sets the level: Debug in a debug build, else Info.
  static void Enable(QString const& folder);
  static void Disable();

  // The newest lines of exactly that level, oldest first.
  static std::vector<LogLine> GetLog(LogLevel level);
  // The live log file, then its archives from the newest to the oldest.
  static QStringList GetLogFiles();
  // Removes the lines from memory.
  static void ResetLog();
  static LogEvents& Events();

 private:
  template <class... Args>
  static void Line(LogLevel level, char const* module, QStringView format, Args const&... arguments) {
    if (level < s_Threshold.load(std::memory_order_relaxed)) return;
    if constexpr (sizeof...(Args) == 0)
      Write(level, module, format.toString());
    else
      Write(level, module, Format(format, arguments...));
  }
  static void Write(LogLevel level, char const* module, QString const& text) noexcept;

  static inline std::atomic<LogLevel> s_Threshold = LogLevel::Info;
};

}  // namespace Kavrel::Orvo

#pragma once

#include <QString>
#include <atomic>
#include <exception>

#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {

enum class LogLevel { Trace, Debug, Info, Warn, Error, Fatal, Off };

// Diagnostic lines of the whole system: the module's name, a composite format and its arguments. From any thread.
// A text without arguments is written as it stands. Logging never throws.
class Log {
 public:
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
  static void Exception(char const* module, std::exception const& exception);
  static void Exception(char const* module, std::exception_ptr const& exception);

  static void SetMinLogLevel(LogLevel level) { s_Threshold = level; }
  static LogLevel MinLogLevel() { return s_Threshold; }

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

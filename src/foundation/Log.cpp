#include "foundation/Log.h"

#include <cxxabi.h>

#include <array>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <typeinfo>

#include "foundation/log/LogEvents.h"
#include "foundation/log/OrvoFileTarget.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo {
namespace {

struct Targets {
  std::mutex Mutex;  // guards File and Lines
  std::optional<OrvoFileTarget> File;
  std::array<std::deque<LogLine>, static_cast<std::size_t>(LogLevel::Off)> Lines;
  LogEvents Events;
};

// Never destroyed, since destructors of other statics may still log.
Targets& All() {
  static auto& targets = *new Targets;
  return targets;
}

// Set while this thread writes a line: Qt's messages about the writing itself must not re-enter the log.
thread_local bool t_IsWriting = false;
// Set while this thread reports an error: what a connected object logs meanwhile is written but not reported again.
thread_local bool t_IsReporting = false;

QString Now() {
  using namespace std::chrono;
  auto const now = system_clock::now();
  std::time_t const seconds = system_clock::to_time_t(now);
  std::tm local{};
  localtime_r(&seconds, &local);
  char text[40];
  auto const length = std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &local);
  int const fraction = static_cast<int>(duration_cast<microseconds>(now.time_since_epoch()).count() % 1000000 / 100);
  std::snprintf(text + length, sizeof text - length, ".%04d", fraction);
  return QString::fromLatin1(text);
}

// "std::runtime_error: text", and the same for each exception inside.
QString Describe(std::exception const& exception) {
  int status = 0;
  std::unique_ptr<char, void (*)(void*)> const name(
      abi::__cxa_demangle(typeid(exception).name(), nullptr, nullptr, &status), std::free);
  QString text = QString::fromUtf8(name ? name.get() : "exception") + ": " + QString::fromUtf8(exception.what());
  try {
    std::rethrow_if_nested(exception);
  } catch (std::exception const& inner) {
    text += "\n ---> " + Describe(inner);
  } catch (...) {
    text += "\n ---> unknown exception";
  }
  return text;
}

void TakeQtMessage(QtMsgType type, QMessageLogContext const& context, QString const& text) {
  if (t_IsWriting) return;
  QString line = text;
  if (context.file) line += QStringLiteral("\n%1:%2").arg(QString::fromUtf8(context.file)).arg(context.line);
  switch (type) {
    case QtDebugMsg:
    case QtInfoMsg:
      return Log::Info(Log::EngineModule, line);
    case QtWarningMsg:
      return Log::Warn(Log::EngineModule, line);
    case QtCriticalMsg:
    case QtFatalMsg:
      return Log::Error(Log::EngineModule, line);
  }
}

// Logs the exception that ends the application.
[[noreturn]] void LogAndAbort() {
  if (auto const exception = std::current_exception()) Log::Exception(Log::EngineModule, exception);
  std::abort();
}

}  // namespace

QString LogLine::LevelName() const { return EnumName(Level).toUpper(); }

void Log::Exception(char const* module, std::exception const& exception, QString const& message) {
  if (LogLevel::Error >= s_Threshold) Write(LogLevel::Error, module, message + Describe(exception));
}

void Log::Exception(char const* module, std::exception_ptr const& exception, QString const& message) {
  try {
    std::rethrow_exception(exception);
  } catch (std::exception const& known) {
    Exception(module, known, message);
  } catch (...) {
    Error(module, message + "unknown exception");
  }
}

void Log::Enable(QString const& folder) {
  auto& targets = All();
  {
    std::lock_guard const lock(targets.Mutex);
    targets.File.emplace(folder);
  }
#ifdef QT_NO_DEBUG
  SetMinLogLevel(LogLevel::Info);
#else
  SetMinLogLevel(LogLevel::Debug);
#endif
  qInstallMessageHandler(TakeQtMessage);
  std::set_terminate(LogAndAbort);
}

void Log::Disable() {
  qInstallMessageHandler(nullptr);
  auto& targets = All();
  std::lock_guard const lock(targets.Mutex);
  targets.File.reset();
}

std::vector<LogLine> Log::GetLog(LogLevel level) {
  auto& targets = All();
  std::lock_guard const lock(targets.Mutex);
  auto const& lines = targets.Lines.at(static_cast<std::size_t>(level));
  return {lines.begin(), lines.end()};
}

QStringList Log::GetLogFiles() {
  auto& targets = All();
  std::lock_guard const lock(targets.Mutex);
  return targets.File ? targets.File->Files() : QStringList();
}

void Log::ResetLog() {
  auto& targets = All();
  {
    std::lock_guard const lock(targets.Mutex);
    for (auto& lines : targets.Lines) lines.clear();
  }
  Q_EMIT targets.Events.ExceptionsCleared();
}

LogEvents& Log::Events() { return All().Events; }

void Log::Write(LogLevel level, char const* module, QString const& text) noexcept {
  if (t_IsWriting) return;
  auto& targets = All();
  t_IsWriting = true;
  try {
    LogLine line{Now(), level, QString::fromUtf8(module), text};
    std::fprintf(stderr, "%s - %s\n", module, text.toUtf8().constData());
    std::lock_guard const lock(targets.Mutex);
    if (targets.File) targets.File->Write(line);
    auto& lines = targets.Lines[static_cast<std::size_t>(level)];
    if (lines.size() == MaxLines) lines.pop_front();
    lines.push_back(std::move(line));
  } catch (std::exception const& exception) {
    std::fprintf(stderr, "Log - %s\n", exception.what());
  }
  t_IsWriting = false;

  if (level < LogLevel::Error || t_IsReporting) return;
  t_IsReporting = true;
  try {
    Q_EMIT targets.Events.ExceptionLogged(text);
  } catch (std::exception const& exception) {
    std::fprintf(stderr, "Log - %s\n", exception.what());
  }
  t_IsReporting = false;
}

}  // namespace Kavrel::Orvo

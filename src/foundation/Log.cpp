#include "foundation/Log.h"

#include <QTextStream>
#include <cstdio>

namespace Kavrel::Orvo {

void Log::Exception(char const* module, std::exception const& exception) {
  Write(LogLevel::Error, module, QString::fromUtf8(exception.what()));
}

void Log::Exception(char const* module, std::exception_ptr const& exception) {
  try {
    std::rethrow_exception(exception);
  } catch (std::exception const& known) {
    Exception(module, known);
  } catch (...) {
    Write(LogLevel::Error, module, QStringLiteral("unknown exception"));
  }
}

void Log::Write(LogLevel, char const* module, QString const& text) noexcept {
  std::fprintf(stderr, "%s - %s\n", module, text.toUtf8().constData());
}

}  // namespace Kavrel::Orvo

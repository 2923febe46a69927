#pragma once

#include <QProcess>

namespace Kavrel::Orvo {

// Runs a program and returns what it prints, error messages included.
inline QString OutputOf(QString const& program, QStringList const& arguments) {
  QProcess process;
  process.setProcessChannelMode(QProcess::MergedChannels);
  process.start(program, arguments);
  bool const hasEnded = process.waitForFinished(60'000);
  QString const output = QString::fromUtf8(process.readAllStandardOutput());
  if (hasEnded && process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0) return output;
  return program + " failed: " + process.errorString() + "\n" + output;
}

}  // namespace Kavrel::Orvo

#include "updates/PackageVersion.h"

#include <QStringList>

namespace Kavrel::Orvo {
namespace {

int VersionNumber(QString const& text) {
  bool isNumber = false;
  int const number = text.toInt(&isNumber);
  if (!isNumber || number < 0) throw UpdateError("Not a version number");
  return number;
}

}  // namespace

QVersionNumber DottedVersion(QString const& text) {
  QStringList const parts = text.split('.');
  if (parts.size() < 2 || parts.size() > 4) throw UpdateError("A version has two to four numbers");
  QList<int> numbers;
  for (QString const& part : parts) numbers << VersionNumber(part);
  return QVersionNumber(numbers);
}

QVersionNumber SemVerToVersion(QString const& text) { return DottedVersion(text.section('-', 0, 0)); }

QVersionNumber FirmwareVersion(QString const& text) { return QVersionNumber(VersionNumber(text), 0); }

}  // namespace Kavrel::Orvo

#pragma once

#include <QStringList>

namespace Kavrel::Orvo {

// Packs files into one archive, each under its own name. With a limit in bytes, the first file that does not fit is
// left out, and all after it; the very first is always packed. Throws FileError, also for no file or two of the same
// name; an older archive then stays as it was.
void CreateZipFile(QString const& targetPath, QStringList const& sourcePaths, qint64 sizeLimit = 0);

}  // namespace Kavrel::Orvo

#pragma once

#include "platform/Host.h"

namespace Kavrel::Orvo {

// The kind of a file by its ending, as other applications know it; empty when they would not.
QString GetMimeType(QString const& fileName);

// Hands files to other applications. A relative path is a file that comes with the application. False: nothing was
// shown, since the system offers no such thing or no application knows the file.
bool ShareFiles(Host& host, QStringList const& paths);
bool OpenFile(Host& host, QString const& path);

}  // namespace Kavrel::Orvo

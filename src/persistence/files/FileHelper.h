#pragma once

#include "platform/Host.h"

namespace Kavrel::Orvo {

// The MIME type of a file, by its extension; empty for an unknown extension.
QString GetMimeType(QString const& fileName);

// Both pass files to other applications. A relative path is a file that comes with the application. False: nothing was
// shown, because the system cannot do it or no application opens such files.
bool ShareFiles(Host& host, QStringList const& paths);
bool OpenFile(Host& host, QString const& path);

}  // namespace Kavrel::Orvo

#pragma once

#include "cloud/client/Records.h"

namespace Kavrel::Orvo {
class ThreadHelper;
}

// The transfers of file contents, both streamed, for the service at the endpoint. They throw CirraneException and
// FileError.
namespace Kavrel::Orvo::Cirrane {

// A refusal by the server is a result, FileUploadFailed with the reason phrase.
Routine UploadFileAsync(QUrl endpoint, FileUploadResource upload, QString path, Result& result);
// Writes beside the destination and renames, so a failed download leaves the destination as it was.
Routine DownloadFileAsync(ThreadHelper& background, QUrl endpoint, QUrl url, QString destinationPath, bool overWrite);

}  // namespace Kavrel::Orvo::Cirrane

#pragma once

#include <optional>

#include "updates/SoftwareBundleService.h"

class QFileInfo;

namespace Kavrel::Orvo {

class Storage;
class ThreadHelper;

// Returns the description of a file that is an update for this display unit. Runs on a worker.
using UpdateExaminer = std::function<std::optional<SoftwareBundleInfo>(QFileInfo const&)>;

// Examines the files on the USB stick that match the pattern, oldest first. A file whose examination throws is logged
// and skipped, so that it does not hide the others.
Routine ScanUsbForUpdates(ThreadHelper& background, Storage const& storage, char const* module, QString pattern,
                          UpdateExaminer examine, SoftwareBundleInfos& found);

}  // namespace Kavrel::Orvo

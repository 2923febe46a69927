/*
 * Runs a caller-supplied examiner on a worker over the matching files of the USB stick, and
 * appends the hits to the caller's list once the worker has ended.
 */
#include "updates/UsbScan.h"

#include "foundation/ThreadHelper.h"
#include "persistence/files/Storage.h"

namespace Kavrel::Orvo {

Routine ScanUsbForUpdates(ThreadHelper& background, Storage const& storage, char const* module, QString pattern,
                          UpdateExaminer examine, SoftwareBundleInfos& found) {
  // The worker fills a list of its own, so found is touched only after the co_await.
  auto const updates = std::make_shared<SoftwareBundleInfos>();
  Routine scanning = background.Finish([&storage, module, pattern, examine, updates] {
    for (QFileInfo const& file : storage.GetFileList({pattern, Location::USB})) {
      try {
        if (auto const update = examine(file)) updates->push_back(*update);
      } catch (std::exception const& error) {
        Log::Warn(module, u"Skipping {0}: {1}", file.fileName(), QString::fromUtf8(error.what()));
      }
    }
  });
  co_await scanning;
  found.insert(found.end(), updates->begin(), updates->end());
}

}  // namespace Kavrel::Orvo

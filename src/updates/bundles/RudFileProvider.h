#pragma once

#include "updates/SoftwareBundleService.h"

namespace Kavrel::Orvo {

class Host;
class Storage;
class ThreadHelper;

// Finds the bundles on the USB stick that contain something newer than what is installed.
class RudFileProvider : public ISoftwarePackageProvider {
 public:
  static constexpr char const* MODULE = "RudFileProvider";

  RudFileProvider(ThreadHelper& background, Storage const& storage, Host const& host,
                  std::function<bool()> isDeveloperMode)
      : m_Background(background), m_Storage(storage), m_Host(host), m_IsDeveloperMode(std::move(isDeveloperMode)) {}

  Routine GetSoftwareUpdates(SoftwareBundleInfos& found) override;

 private:
  ThreadHelper& m_Background;
  Storage const& m_Storage;
  Host const& m_Host;
  std::function<bool()> const m_IsDeveloperMode;
};

}  // namespace Kavrel::Orvo

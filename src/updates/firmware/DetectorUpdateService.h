#pragma once

#include <QString>
#include <functional>
#include <memory>

namespace Kavrel::Orvo {

class ConfigManager;
class DetectorUpdateFSM;
class IMessageProxy;

// Makes updaters and holds what they need. It must outlive them.
struct DetectorUpdateService {
  IMessageProxy& Messages;
  ConfigManager& Config;
  std::function<QString()> UsbFolder;  // empty without a stick
  QString PackagedFolder;
  std::function<bool()> IsDeveloperMode;
  std::function<bool()> HasAccessCode;  // without it, detectors refuse every update

  std::unique_ptr<DetectorUpdateFSM> GetDetectorUpdater() const;
};

}  // namespace Kavrel::Orvo

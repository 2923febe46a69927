#pragma once

#include <QString>
#include <functional>
#include <memory>

namespace Kavrel::Orvo {

class DetectorUpdateFSM;
class IMessageProxy;

// Makes updaters and holds what they need. It must outlive them.
struct DetectorUpdateService {
  IMessageProxy& Messages;
  std::function<QString()> UsbFolder;  // empty without a stick
  QString PackagedFolder;
  std::function<bool()> IsDeveloperMode;

  std::unique_ptr<DetectorUpdateFSM> GetDetectorUpdater() const;
};

}  // namespace Kavrel::Orvo

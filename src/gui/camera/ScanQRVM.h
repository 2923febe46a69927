#pragma once

#include "gui/camera/LiveCameraVM.h"

namespace Kavrel::Orvo {

// Shows the camera until it has read a code, and then asks to close.
class ScanQRVM : public LiveCameraVM {
  Q_OBJECT
  VIEW("Orvo/Camera/ScanQRDialog.qml")
  NOTIFIED_READONLY(QString, QrcodeText)

 public:
  explicit ScanQRVM(FileServices const& services);

 private:
  void OnNewImage() override;
  void OnQRDecoded(QString const& text);

  bool m_IsDecoding = false;  // images that arrive meanwhile are only shown
};

}  // namespace Kavrel::Orvo

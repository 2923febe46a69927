#include "gui/camera/ScanQRVM.h"

#include <QPointer>

#include "foundation/ThreadHelper.h"
#include "gui/camera/QRDecoder.h"
#include "gui/files/FileServices.h"

namespace Kavrel::Orvo {

ScanQRVM::ScanQRVM(FileServices const& services) : LiveCameraVM(services, {640, 480}) {
  constexpr float Margin = 1.0F / 6;
  Camera.RemovePixel = {Margin, Margin, Margin, Margin};
}

void ScanQRVM::OnNewImage() {
  if (std::exchange(m_IsDecoding, true)) return;
  auto const decode = [image = Camera.GetCenterPixels32()] {
    try {
      return QRDecoder::Decode(image);
    } catch (std::exception const& exception) {
      Log::Exception("QRDecoder", exception);  // the next image is still tried
      return QString();
    }
  };
  Services.Background.RunAsync(decode, [self = QPointer(this)](QString const& text) {
    if (self) self->OnQRDecoded(text);
  });
}

void ScanQRVM::OnQRDecoded(QString const& text) {
  m_IsDecoding = false;
  // The user may have closed the popup while the worker ran.
  if (text.isEmpty() || !Camera.isPlaying()) return;
  SetQrcodeText(text);
  OnExit();
  RequestClose();
}

}  // namespace Kavrel::Orvo

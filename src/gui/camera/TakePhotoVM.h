#pragma once

#include "gui/camera/LiveCameraVM.h"

namespace Kavrel::Orvo {

// Takes photos where the host has no camera application, and stores them in the media folder.
class TakePhotoVM : public LiveCameraVM {
  Q_OBJECT
  VIEW("Orvo/Camera/TakePhoto.qml")
  Q_PROPERTY(Kavrel::Orvo::PictureVM* LastPhoto READ GetLastPhoto CONSTANT)
  NOTIFIED_READONLY(int, PhotoCount)
  NOTIFIED_READONLY(bool, IsSaving)
  COMMAND(
      TakePhotoCommand, [this] { TakePhoto(); }, [this] { return CanTakePhoto(); })

 public:
  // `stored` gets each photo's path, also when the popup has closed by then.
  TakePhotoVM(FileServices const& services, std::function<void(QString const& path)> stored);

  PictureVM LastPhoto;

 private:
  PictureVM* GetLastPhoto() { return &LastPhoto; }
  bool CanTakePhoto() const { return IsLive() && !IsSaving(); }
  void TakePhoto();

  std::function<void(QString const& path)> m_Stored;
};

}  // namespace Kavrel::Orvo

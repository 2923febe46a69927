#include "gui/camera/TakePhotoVM.h"

#include <QPointer>
#include <QTransform>

#include "foundation/ThreadHelper.h"
#include "gui/camera/CameraManager.h"
#include "gui/files/FileServices.h"
#include "persistence/files/Storage.h"
#include "platform/Files.h"

namespace Kavrel::Orvo {

TakePhotoVM::TakePhotoVM(FileServices const& services, std::function<void(QString const&)> stored)
    : LiveCameraVM(services, {1920, 1080}), m_Stored(std::move(stored)) {
  connect(this, &TakePhotoVM::IsLiveChanged, this, &TakePhotoVM::RefreshCommands);
  connect(this, &TakePhotoVM::IsSavingChanged, this, &TakePhotoVM::RefreshCommands);
}

void TakePhotoVM::TakePhoto() {
  if (!CanTakePhoto()) return;
  SetIsSaving(true);
  QImage const photo =
      Camera.GetPixels32().mirrored(false, ImageScaleY() < 0).transformed(QTransform().rotate(ImageAngle()));
  auto const save = [photo, folder = Services.Storage.GetPath(Location::Media),
                     noteOrigin = CameraManager::OriginNoter(Services)] {
    try {
      return CameraManager::Save(photo, folder, noteOrigin);
    } catch (FileError const& error) {
      Log::Exception(CameraManager::MODULE, error);
      return QString();
    }
  };
  auto const saved = [self = QPointer(this), &services = Services, stored = m_Stored, photo](QString const& path) {
    if (self) self->SetIsSaving(false);
    if (path.isEmpty()) return services.ShowAlert("Camera_NotStored_Header", "Camera_NotStored_Body");
    stored(path);
    if (!self) return;
    self->LastPhoto.Show(photo);
    self->SetPhotoCount(self->PhotoCount() + 1);
  };
  Services.Background.RunAsync(save, saved);
}

}  // namespace Kavrel::Orvo

#include "gui/files/pictures/ImagePopup.h"

#include "foundation/Log.h"
#include "gui/dialogs/popups/PopupStack.h"
#include "gui/files/FileServices.h"

namespace Kavrel::Orvo {

ImagePopup::ImagePopup(FileServices const& services, QString const& path)
    : m_FullPath(path), m_FileName(QFileInfo(path).fileName().simplified()) {
  Photo.Load(services.Background, path, {1920, 1920});
}

void ShowImageInPopup(FileServices const& services, QString const& path) {
  Log::Debug(ImagePopup::MODULE, u"Trying to open image: {0}", path);
  services.Popups.Show(std::make_unique<ImagePopup>(services, path));
}

}  // namespace Kavrel::Orvo

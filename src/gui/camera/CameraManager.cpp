#include "gui/camera/CameraManager.h"

#include <QBuffer>
#include <QPainter>
#include <QRandomGenerator>

#include "foundation/ThreadHelper.h"
#include "gui/camera/ScanQRVM.h"
#include "gui/camera/TakePhotoVM.h"
#include "gui/dialogs/popups/PopupStack.h"
#include "gui/files/FileServices.h"
#include "persistence/files/FileNames.h"
#include "persistence/files/Storage.h"
#include "persistence/session/SessionManager.h"
#include "platform/Files.h"

namespace Kavrel::Orvo {

// The camera stops as soon as the popup closes, not after it has faded.
static PopupWindow& ShowCameraPopup(PopupStack& popups, std::unique_ptr<LiveCameraVM> content) {
  LiveCameraVM* const page = content.get();
  PopupWindow& window = popups.Show(std::move(content));
  QObject::connect(&window, &PopupWindow::IsOpenChanged, page, &VM::OnExit);
  page->OnEnter();
  return window;
}

CameraManager::CameraManager(FileServices const& services)
    : m_Services(services),
      m_PhotoTaken(services.Host.PhotoTaken.Subscribe([this](QString const& path) {
        PhotoTaken(path);
        AddPhoto(path);
      })),
      m_InfraredPhotoTaken(services.Host.InfraredPhotoTaken.Subscribe(
          [this](QString const& path) { AddPhoto(path, [this, path] { InfraredPhotoTaken(path); }); })),
      m_CameraError(services.Host.CameraErrorOccurred.Subscribe(
          [](QString const& text) { Log::Error(MODULE, u"Error: {0}", text); })),
      m_Routines(services.Frames) {}

bool CameraManager::CameraPresent() const { return !m_Services.Host.Cameras().empty(); }

void CameraManager::StartCamera(CameraMode) {
  m_Services.Host.RequestCameraAccess([this](bool isGranted) {
    Log::Info(MODULE, isGranted ? u"RequestCameraAccess succeeded" : u"RequestCameraAccess failed");
    if (!isGranted || m_Services.Host.LaunchPintra()) return;
    m_Services.Popups.Close<LiveCameraVM>();  // a camera can be opened only once
    ShowCameraPopup(m_Services.Popups, std::make_unique<TakePhotoVM>(m_Services, [this](QString const& path) {
                      m_Services.Host.AddFile(path);
                      PhotoTaken(path);
                    }));
  });
}

void CameraManager::ScanCode(std::function<void(QString const&)> const& closed) {
  m_Services.Host.RequestCameraAccess([this, closed](bool isGranted) {
    if (!isGranted) return closed({});
    m_Services.Popups.Close<LiveCameraVM>();
    auto content = std::make_unique<ScanQRVM>(m_Services);
    ScanQRVM* const scan = content.get();
    PopupWindow& window = ShowCameraPopup(m_Services.Popups, std::move(content));
    QObject::connect(&window, &PopupWindow::IsOpenChanged, scan, [&frames = m_Services.Frames, scan, closed] {
      // In the next frame: the callback may open and close popups.
      frames.Queue([closed, code = scan->QrcodeText()] { closed(code); });
    });
  });
}

void CameraManager::AddPhoto(QString const& path, std::function<void()> ended) {
  if (path.isEmpty()) return;
  m_NewPhotos.emplace_back(path, std::move(ended));
  if (!m_Routines.IsRunning(m_Copying)) m_Copying = m_Routines.Start(CopyPhotos());
}

Routine CameraManager::CopyPhotos() {
  while (!m_NewPhotos.empty()) {
    std::pair const photo = std::move(m_NewPhotos.front());
    m_NewPhotos.pop_front();  // first: a photo whose handler fails must not be copied again
    QString const path = photo.first;
    try {
      QString const target = m_Services.Storage.PathForCopy(path, Location::Media);
      OriginNoter(m_Services)(target);
      std::function<void()> const copy = [path, target] { CopyFileSafely(path, target); };
      Routine copying = m_Services.Background.Finish(copy);
      co_await copying;
      m_Services.Host.AddFile(target);
    } catch (FileError const& error) {
      Log::Exception(MODULE, error);
      m_Services.ShowAlert("Camera_NotStored_Header", "Camera_NotStored_Body");
    }
    if (photo.second) photo.second();
  }
}

std::function<void(QString const& path)> CameraManager::OriginNoter(FileServices const& services) {
  Session const* const session = services.Sessions.CurrentSession();
  if (!session) return [](QString const&) {};
  return [&origins = services.Storage.Origins(), id = session->MeasurementId()](QString const& path) {
    origins.Note(path, id);
  };
}

QString CameraManager::Save(QImage const& photo, QString const& folder,
                            std::function<void(QString const& path)> const& saving) {
  constexpr int Quality = 90;
  QString const name = "Photo " + QDateTime::currentDateTime().toString("yyyy-MM-dd HH_mm_ss") + ".jpg";
  QBuffer jpeg;
  if (!photo.save(&jpeg, "JPEG", Quality)) throw FileError(name, "the image cannot be encoded");
  QString const path = TakeUniqueFilePath(folder, name, "_");
  if (saving) saving(path);
  WriteFileSafely(path, jpeg.data());
  return path;
}

QImage CameraManager::GenerateMockPhoto() {
  QImage photo(128, 128, QImage::Format_RGB32);
  QLinearGradient blend(0, 0, photo.width(), 0);
  for (int const end : {0, 1}) blend.setColorAt(end, QColor(QRandomGenerator::global()->generate()));
  QPainter(&photo).fillRect(photo.rect(), blend);
  return photo;
}

}  // namespace Kavrel::Orvo

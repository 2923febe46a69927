#pragma once

#include <QString>
#include <deque>

#include "platform/Event.h"
#include "platform/Routine.h"

class QImage;

namespace Kavrel::Orvo {

struct FileServices;

enum class CameraMode { Normal, Infrared };

// Takes photos into the media folder, and scans printed codes. One for the application; main thread.
class CameraManager {
 public:
  static constexpr char const* MODULE = "CameraManager";

  explicit CameraManager(FileServices const& services);

  bool CameraPresent() const;
  // Starts the host's camera application, in which the user chooses the mode; without one, shows TakePhotoVM.
  void StartCamera(CameraMode mode = CameraMode::Normal);
  // Calls `closed` once: with the code's text, or with an empty one when the user cancels or refuses camera access.
  void ScanCode(std::function<void(QString const& code)> const& closed);

  // Writes a new JPEG file, named after the time, and returns its path. `saving` is called before the file appears.
  // From any thread. Throws FileError.
  static QString Save(QImage const& photo, QString const& folder,
                      std::function<void(QString const& path)> const& saving = {});
  // A small picture for tests, which blends from one random colour on the left into another on the right.
  static QImage GenerateMockPhoto();
  // Notes the open measurement as the origin of a new photo. Main thread.
  static std::function<void(QString const& path)> OriginNoter(FileServices const& services);

  Event<QString const&> PhotoTaken, InfraredPhotoTaken;  // paths

 private:
  // Copies one file after the other into the media folder, and then calls `ended`. A failure is shown to the user.
  void AddPhoto(QString const& path, std::function<void()> ended = {});
  Routine CopyPhotos();

  FileServices const& m_Services;
  Subscription m_PhotoTaken, m_InfraredPhotoTaken, m_CameraError;
  std::deque<std::pair<QString, std::function<void()>>> m_NewPhotos;
  Routines::Handle m_Copying = 0;
  Routines m_Routines;
};

}  // namespace Kavrel::Orvo

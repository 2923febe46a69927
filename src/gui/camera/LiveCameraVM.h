#pragma once

#include "gui/camera/DeviceCamera.h"
#include "gui/files/pictures/PictureVM.h"

namespace Kavrel::Orvo {

struct FileServices;

// Base of the popups that show the rear camera. The camera plays between OnEnter and OnExit.
class LiveCameraVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(Kavrel::Orvo::PictureVM* Webcamera READ GetWebcamera CONSTANT)
  // To show the image upright: scale it vertically by 1 or -1, then turn it clockwise by these degrees.
  NOTIFIED_READONLY(int, ImageScaleY, 1)
  NOTIFIED_READONLY(int, ImageAngle)
  // The camera is missing, has reported an error, or delivers no images. The next image resets it.
  NOTIFIED_READONLY(bool, HasFailed)
  NOTIFIED_READONLY(bool, IsLive)

 public:
  static constexpr double SecondsWithoutImage = 6;

  void OnEnter() override;
  void OnExit() override;

  PictureVM Webcamera;

 protected:
  LiveCameraVM(FileServices const& services, QSize const& size);
  virtual void OnNewImage() {}

  FileServices const& Services;
  DeviceCamera Camera;

 private:
  PictureVM* GetWebcamera() { return &Webcamera; }
  void OnFrame();
  void Fail();

  double m_LastImageTime = 0;
};

}  // namespace Kavrel::Orvo

#include "app/NativeEventListener.h"

#include "foundation/Log.h"

namespace Kavrel::Orvo {

NativeEventListener::NativeEventListener(Host& host)
    : m_ImagePicked(host.ImagePicked.Subscribe([](auto& path) { Log::Debug(MODULE, u"OnImagePicked: {0}", path); })),
      m_PhotoTaken(host.PhotoTaken.Subscribe([](auto& path) { Log::Debug(MODULE, u"OnPhotoTaken: {0}", path); })),
      m_InfraredPhotoTaken(host.InfraredPhotoTaken.Subscribe(
          [](auto& path) { Log::Debug(MODULE, u"OnInfraredPhotoTaken: {0}", path); })),
      m_CameraErrorOccurred(host.CameraErrorOccurred.Subscribe(
          [](auto& message) { Log::Error(MODULE, u"OnCameraErrorOccurred: {0}", message); })) {}

}  // namespace Kavrel::Orvo

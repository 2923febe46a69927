#pragma once

#include "platform/Host.h"

namespace Kavrel::Orvo {

// Logs the results of the host's picture activities. The caller that opened one gets its result from the host.
class NativeEventListener {
 public:
  static constexpr char const* MODULE = "NativeEventListener";

  explicit NativeEventListener(Host& host);

 private:
  Subscription m_ImagePicked, m_PhotoTaken, m_InfraredPhotoTaken, m_CameraErrorOccurred;
};

}  // namespace Kavrel::Orvo

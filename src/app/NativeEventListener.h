#pragma once

#include "platform/Host.h"

namespace Kavrel::Orvo {

// Notes in the log what the host's picture activities bring. Whoever has opened one hears its result from the host.
class NativeEventListener {
 public:
  static constexpr char const* MODULE = "NativeEventListener";

  explicit NativeEventListener(Host& host);

 private:
  Subscription m_ImagePicked, m_PhotoTaken, m_InfraredPhotoTaken, m_CameraErrorOccurred;
};

}  // namespace Kavrel::Orvo

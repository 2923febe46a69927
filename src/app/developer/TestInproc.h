#pragma once

#include <memory>
#include <vector>

#include "app/developer/GUILogger.h"
#include "devices/bus/inproc/Actor.h"
#include "platform/FrameLoop.h"

namespace Kavrel::Orvo {

// Shows the in-process queue at work between threads: a publisher with two subscribers, and a requester with a
// responder.
class TestInproc {
 public:
  explicit TestInproc(FrameLoop& frames);

  GUILogger LoggerPubSub{9}, LoggerReqResp{9};

 private:
  Clock const m_Clock;
  InprocContext m_Context{m_Clock};
  std::vector<std::unique_ptr<Actor>> m_Workers;
};

}  // namespace Kavrel::Orvo

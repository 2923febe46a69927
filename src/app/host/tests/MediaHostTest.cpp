#include "app/host/MediaHost.h"

#include <gtest/gtest.h>

#include "platform/HostCamera.h"

namespace Kavrel::Orvo {
namespace {

TEST(MediaHostTest, OpensOnlyCamerasThatAreThere) {
  ManualClock clock;
  FrameLoop frames(clock);
  MediaHost host(frames, "unix:path=/nonexistent");
  EXPECT_EQ(host.OpenCamera("no such camera"), nullptr);
}

}  // namespace
}  // namespace Kavrel::Orvo

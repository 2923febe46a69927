#include "app/host/MediaHost.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "platform/HostCamera.h"

namespace Kavrel::Orvo {
namespace {

TEST(MediaHostTest, OpensOnlyCamerasThatAreThere) {
  ManualClock clock;
  FrameLoop frames(clock);
  MediaHost host(frames, "unix:path=/nonexistent");
  EXPECT_EQ(host.OpenCamera("no such camera"), nullptr);
}

TEST(MediaHostTest, TakesRearCamerasFirstAndFrontOnesLast) {
  QStringList cameras{"Integrated Front Camera", "USB camera", "REAR", "Webcam", "ov13858 rear"};
  std::ranges::stable_sort(cameras, {}, CameraRank);
  EXPECT_EQ(cameras.join(", "), "REAR, ov13858 rear, USB camera, Webcam, Integrated Front Camera");
}

}  // namespace
}  // namespace Kavrel::Orvo

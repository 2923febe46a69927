#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "app/MainApplication.h"
#include "devices/bus/catalogue/PsdMode.h"
#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/detectors/PsdDetectorModel.h"
#include "testing/ScriptedHost.h"
#include "testing/WaitUntil.h"

namespace Kavrel::Orvo {
namespace {

// A detector keeps its mode and the state of its laser while it is out of reach, also when another program opens.
class KeptDeviceState : public testing::TestWithParam<ProgramType> {
 protected:
  static constexpr std::int32_t M = 22222, S = 11111;

  KeptDeviceState() { Application.Start(); }
  ~KeptDeviceState() override { Application.Shutdown(); }

  void Open(ProgramType type) {
    Application.Sessions.StartSession(type);
    Application.Programs.LoadProgram(type);
    Application.DeviceSuperSystem.StartMeasuring();
  }
  // The detector in the slot that takes it; null while there is none.
  PsdDetectorModel const* Detector(std::int32_t serial) {
    for (auto const& slot : Application.DeviceManager.Slots()) {
      if (!slot->Selected()) slot->Select(serial);
      auto const* const selected = dynamic_cast<PsdDetectorModel const*>(slot->Selected());
      if (selected && selected->SerialNumber() == serial) return selected;
    }
    return nullptr;
  }
  void Until(std::function<bool()> const& condition) {
    WaitUntil(condition, "the unit", [this] { Frames.Step(); });
  }
  bool SeesLaser(std::int32_t serial) {
    auto const* const detector = Detector(serial);
    return detector && !std::isnan(detector->DataRaw.Psd0X() + detector->DataRaw.Psd0Y());
  }

  QTemporaryDir const Folder;
  Clock const Time;
  ScriptedHost Host;
  FrameLoop Frames{Time};
  MainApplication Application{Time, Host, Frames, Folder.path()};
};

TEST_P(KeptDeviceState, IsReplacedByWhatTheNextProgramNeeds) {
  Open(GetParam());
  Until([&] { return Detector(M) && Detector(M)->State() == DetectorState::Connected; });
  // As after a sweep that was interrupted.
  bool isFast = false;
  Application.DeviceManager.SetDetectorProperty(*Detector(M), Property::Mode, static_cast<std::int32_t>(PsdMode::FastY),
                                                [&](bool isDone) { isFast = isDone; });
  Until([&] { return isFast; });
  Application.Simulation.OutOfReach = M;
  Until([&] { return Detector(M)->State() == DetectorState::Offline; });

  Open(ProgramType::Shaft);
  Application.Simulation.OutOfReach = 0;
  Until([&] { return SeesLaser(M) && SeesLaser(S); });
}

INSTANTIATE_TEST_SUITE_P(Programs, KeptDeviceState,
                         testing::Values(ProgramType::Shaft, ProgramType::Straightness, ProgramType::BasicFlatness));

}  // namespace
}  // namespace Kavrel::Orvo

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "app/MainApplication.h"
#include "devices/bluez/LinuxRadioHost.h"
#include "devices/bluez/tests/FakeBlueZ.h"
#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/bus/tests/ScriptedDudororUnit.h"
#include "devices/services/detectors/PsdDetectorModel.h"
#include "devices/services/functions/Psd.h"

namespace Kavrel::Orvo {
namespace {

// The whole application on the Linux host, with one unit behind a fake Bluetooth service.
class LinuxRadioUnits : public testing::Test {
 protected:
  void Start(DetectorTypes type, QStringList const& characteristics,
             QString const& service = LEGuids::KavrelSerialPortService) {
    Service.Start({"adapter 0", FakeBlueZ::Unit(Address, 1234, static_cast<int>(type), characteristics, service)});
    Application.Start();
    Application.DeviceManager.Configure(DevicePriority::None, {{"Unit", {type}}});
    Application.DeviceSuperSystem.StartMeasuring();
  }
  void TearDown() override { EXPECT_EQ(Service.Lines.filter("misused"), QStringList()); }

  // Runs until the condition holds. `tell` makes the unit send its values.
  void Run(std::function<void()> const& tell, std::function<bool(Detector const&)> const& isDone) {
    auto& slot = *Application.DeviceManager.Slots().front();
    for (QDeadlineTimer const end(120'000); !end.hasExpired();) {
      tell();
      Service.Poll(15);
      Frames.Step();
      slot.Select(1234);
      auto const* const unit = dynamic_cast<Detector const*>(slot.Selected());
      if (unit && isDone(*unit)) return;
    }
    throw std::runtime_error("The unit was not read");
  }
  // The unit goes out of reach until the application has noticed, and comes back.
  void Lose() {
    Service.Do("away " + Address + " 1");
    Run([] {}, [](Detector const& unit) { return unit.State() != DetectorState::Connected; });
    Service.Do("away " + Address + " 0");
  }

  QString const Address = "00:11:22:33:44:55";
  FakeBlueZ Service;
  QTemporaryDir Folder;
  Clock Time;
  FrameLoop Frames{Time};
  LinuxRadioHost Host{Frames, Service.BusAddress};
  MainApplication Application{Time, Host, Frames, Folder.path()};
};

TEST_F(LinuxRadioUnits, ADetectorIsFoundReadLostAndReadAgain) {
  FakeDetectors const detectors(Service, {{Address, 1234}}, DetectorTypes::OrvoFex_S);
  Start(DetectorTypes::OrvoFex_S, FakeBlueZ::DetectorCharacteristics());
  for (float const value : {1.5F, -2.0F}) {
    QByteArray record(4, '\0');
    for (float const measured : {value, value, 0.0F}) Append(record, measured);
    Run([&] { Service.Notify(Address, LEGuids::QKHANDLE_MEASUREMENT_DATA, record); },
        [&](Detector const& detector) {
          auto const* const psd = detector.Function<Psd>();
          return psd && psd->X.ValueWithoutOffset().Raw == value;
        });
    Lose();
  }
}

TEST_F(LinuxRadioUnits, ALevelIsFoundReadLostAndReadAgain) {
  Dudoror::ScriptedDudororUnit unit;
  auto const notify = [&](std::vector<Dudoror::DataPackage> const& packages) {
    for (auto const& [uuid, data] : packages) Service.Notify(Address, uuid, data);
  };
  Service.Written = [&](QString const&, QString const& uuid, QByteArray const& data) {
    notify(unit.Write({uuid, data}));
  };
  QStringList channels;
  for (QString const& uuid : Dudoror::Channels) channels << uuid + "=write,notify";
  Start(DetectorTypes::OrvoNuv, channels);
  for (int const percent : {100, 64}) {
    Run([&] { notify(unit.Report("01 03 04 05 01 " + QByteArray::number(percent, 16))); },
        [&](Detector const& level) { return level.BatteryPercentage() == percent; });
    Lose();
  }
}

TEST_F(LinuxRadioUnits, AClassicUnitIsFoundPairedReadLostAndReadAgain) {
  FakeDetectors detectors(Service, {{Address, 1234}}, DetectorTypes::PulvoBTUnit);
  Start(DetectorTypes::PulvoBTUnit, {}, LEGuids::CbSerialPortService);
  for (int const percent : {87, 31}) {
    detectors.Units[Address].Battery = static_cast<std::uint8_t>(percent);
    Run([] {}, [&](Detector const& detector) { return detector.BatteryPercentage() == percent; });
    Lose();
  }
}

// Two detectors in a program. S is at the edge of its range and takes long to connect.
class SlowPartner : public testing::TestWithParam<ProgramType> {
 protected:
  // The time that has passed, and what the test adds.
  struct JumpingClock : Clock {
    std::atomic<double> Jumped = 0;
    double Seconds() const override { return Clock::Seconds() + Jumped; }
  };

  SlowPartner() {
    Service.Start(
        {"adapter 0", Unit(M, 1, DetectorTypes::OrvoHol_M), Unit(S, 2, DetectorTypes::OrvoHol_S), "slow " + S + " 1"});
    Application.Start();
    Application.Sessions.StartSession(GetParam());
    Application.Programs.LoadProgram(GetParam());
    Application.DeviceSuperSystem.StartMeasuring();
  }
  ~SlowPartner() override { Application.Shutdown(); }

  static QString Unit(QString const& address, std::int32_t serial, DetectorTypes type) {
    return FakeBlueZ::Unit(address, serial, static_cast<int>(type), FakeBlueZ::DetectorCharacteristics());
  }
  // The device in its slot; null while no slot takes it.
  PsdDetectorModel const* Selected(std::int32_t serial) {
    for (auto const& slot : Application.DeviceManager.Slots()) {
      if (!slot->Selected()) slot->Select(serial);
      auto const* const selected = dynamic_cast<PsdDetectorModel const*>(slot->Selected());
      if (selected && selected->SerialNumber() == serial) return selected;
    }
    return nullptr;
  }
  // M measures the value until it is read.
  void Measure(float value) {
    QByteArray record(4, '\0');
    for (float const measured : {value, value, 0.0F}) Append(record, measured);
    for (QDeadlineTimer const end(120'000); !end.hasExpired();) {
      Service.Notify(M, LEGuids::QKHANDLE_MEASUREMENT_DATA, record);
      Service.Poll(15);
      Frames.Step();
      auto const* const m = Selected(1);
      auto const* const s = Selected(2);
      if (m && s && s->State() == DetectorState::Connecting && m->DataRaw.Psd0Y() == value) return;
    }
    throw std::runtime_error("M was not read");
  }

  QString const M = "00:11:22:33:44:55", S = "00:11:22:33:44:66";
  FakeBlueZ Service;
  FakeDetectors const Detectors{Service, {{M, 1}}, DetectorTypes::OrvoHol_M};
  QTemporaryDir Folder;
  JumpingClock Time;
  FrameLoop Frames{Time};
  LinuxRadioHost Host{Frames, Service.BusAddress};
  MainApplication Application{Time, Host, Frames, Folder.path()};
};

TEST_P(SlowPartner, DoesNotHoldUpTheOtherDetector) {
  Measure(1);
  // Battery and temperature are asked for again after some seconds.
  for (int i = 2; i < 8; ++i) {
    Time.Jumped = Time.Jumped + 2;
    Measure(static_cast<float>(i));
  }
  EXPECT_EQ(Service.Lines.filter("connecting").size(), 1);
}

INSTANTIATE_TEST_SUITE_P(Programs, SlowPartner,
                         testing::Values(ProgramType::Shaft, ProgramType::Values, ProgramType::Straightness,
                                         ProgramType::Twist, ProgramType::Tremora));

}  // namespace
}  // namespace Kavrel::Orvo

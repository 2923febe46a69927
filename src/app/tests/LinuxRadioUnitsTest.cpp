#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "app/MainApplication.h"
#include "devices/bluez/LinuxRadioHost.h"
#include "devices/bluez/tests/FakeBlueZ.h"
#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/bus/tests/ScriptedDudororUnit.h"
#include "devices/services/detectors/PsdDetectorModel.h"
#include "devices/services/functions/Psd.h"
#include "gui/framework/DelegateCommand.h"
#include "programs/framework/ProgramBase.h"
#include "testing/WaitUntil.h"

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
    auto const isRead = [&] {
      tell();
      Service.Poll(15);
      Frames.Step();
      slot.Select(1234);
      auto const* const unit = dynamic_cast<Detector const*>(slot.Selected());
      return unit && isDone(*unit);
    };
    WaitUntil(isRead, "the unit", [] {});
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

// A page that shows what the M detector measures.
struct MeasuringPage {
  ProgramType Program;
  char const* Step;   // in the workflow bar
  char const* Value;  // the path of the property or of the list entry that the view shows
  double Age;         // s, the greatest that a value may have while M sends 20 a second
};

// Two detectors. S is at the edge of its range and takes long to connect.
class SlowPartner : public testing::TestWithParam<MeasuringPage> {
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
    // Soft foot works in the measurement of the shaft program. Other programs begin while S still connects for it.
    Open(ProgramType::Shaft);
    Until([&] {
      ChooseUnits();
      return !Service.Lines.filter("connecting").empty();
    });
    if (GetParam().Program != ProgramType::Softfoot) Application.Sessions.StartSession(GetParam().Program);
    Application.Programs.LoadProgram(GetParam().Program);
    Until([&] { return GoToPage(); });
  }
  ~SlowPartner() override { Application.Shutdown(); }

  static QString Unit(QString const& address, std::int32_t serial, DetectorTypes type) {
    return FakeBlueZ::Unit(address, serial, static_cast<int>(type), FakeBlueZ::DetectorCharacteristics());
  }
  void Open(ProgramType type) {
    Application.Sessions.StartSession(type);
    Application.Programs.LoadProgram(type);
  }
  void Until(std::function<bool()> const& condition) {
    WaitUntil(condition, "the units", [this] {
      Service.Poll(15);
      Frames.Step();
    });
  }
  void ChooseUnits() {
    for (std::int32_t const serial : {1, 2}) {
      for (auto const& slot : Application.DeviceManager.Slots()) {
        if (!slot->Selected() && slot->Select(serial)) break;
      }
    }
  }
  ProgramBase* Program() { return dynamic_cast<ProgramBase*>(Application.Programs.Running()); }
  bool GoToPage() {
    if (!Program() || !Program()->CurrentVM()) return false;
    for (auto const& activity : Program()->WorkflowModel.Activities) {
      WorkflowTask const& step = *activity->ActiveTask();
      if (step.Name == GetParam().Step) step.property("Command").value<Command*>()->Execute();
    }
    return true;
  }
  // What the page shows; NaN while it shows no value.
  double Shown() {
    QVariant shown = QVariant::fromValue<QObject*>(Program()->CurrentVM());
    for (QString const& name : QString(GetParam().Value).split('.')) {
      auto* const object = shown.value<QObject*>();
      auto* const list = qobject_cast<ObjectListModelBase*>(object);
      if (!object) return NAN;
      shown = list ? QVariant::fromValue(list->At(name.toInt())) : object->property(name.toLatin1());
    }
    bool isNumber = false;
    double const value = shown.toString().replace(QChar(0x2212), '-').toDouble(&isNumber);
    return isNumber ? value : NAN;
  }
  void Send(float value) {
    QByteArray record(4, '\0');
    for (float const measured : {value, value, 0.0F}) Append(record, measured);
    Service.Notify(M, LEGuids::QKHANDLE_MEASUREMENT_DATA, record);
  }
  // M measures the value until the page shows it.
  void Measure(float value) {
    Until([&] {
      ChooseUnits();
      Send(value);
      return std::abs(std::abs(Shown()) - value) < 0.005;
    });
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

TEST_P(SlowPartner, DoesNotHoldUpWhatThePageShows) {
  Measure(1);
  // Battery and temperature are asked for again after some seconds.
  for (int i = 2; i < 8; ++i) {
    Time.Jumped = Time.Jumped + 2;
    Measure(static_cast<float>(i));
  }
}

// In real time, so it is run by hand: M sends 20 records a second, and the page is compared with when each was sent.
TEST_P(SlowPartner, DISABLED_LeavesNoValueOnThePageForLong) {
  constexpr float Step = 0.02F;  // mm from record to record
  Measure(9);
  std::vector<double> sent{Time.Seconds()};
  double oldest = 0;
  Until([&] {
    double const now = Time.Seconds();
    auto const shown = static_cast<std::size_t>(std::lround(std::abs(Shown()) / Step));
    if (shown < sent.size()) oldest = std::max(oldest, now - sent[shown]);
    if (now >= sent.front() + 0.05 * static_cast<double>(sent.size())) {
      Send(Step * static_cast<float>(sent.size()));
      sent.push_back(now);
    }
    return sent.size() > 400;
  });
  std::printf("%.2f s\n", oldest);
  EXPECT_LT(oldest, GetParam().Age);
}

// Soft foot always smooths its values: at its filter level they lag behind a steady movement by 0.43 s. On the last two
// pages the numbers follow every third reading, and every page shows the median of five.
INSTANTIATE_TEST_SUITE_P(
    Pages, SlowPartner,
    testing::Values(MeasuringPage{ProgramType::Shaft, "Measure", "Detectors.LaserTargetM.PSDVerticalValue", 0.3},
                    MeasuringPage{ProgramType::Softfoot, "Prepare", "DetectorVM.LaserTargetM.PSDVerticalValue", 0.55},
                    MeasuringPage{ProgramType::Tremora, "Prepare", "DetectorVM.LaserTargetM.PSDVerticalValue", 0.3},
                    MeasuringPage{ProgramType::Twist, "Measure", "DetectorVM.LaserTargetM.PSDVerticalValue", 0.3},
                    MeasuringPage{ProgramType::BasicFlatness, "Measure", "DetectorVM.LaserTargetM.PSDVerticalValue",
                                  0.3},
                    MeasuringPage{ProgramType::Values, "Measure", "Slots.0.ValueItems.0.Value", 0.3},
                    MeasuringPage{ProgramType::Straightness, "Measure", "Slots.0.ValueItems.0.Value", 0.3}),
    [](auto const& page) { return EnumName(page.param.Program).toStdString(); });

}  // namespace
}  // namespace Kavrel::Orvo

#include <filesystem>

#include "app/walks/ReportSteps.h"
#include "devices/bluez/tests/FakeBlueZ.h"
#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/services/detectors/DetectorModel.h"
#include "devices/services/devices/Readiness.h"
#include "programs/belt/PulvoProgram.h"
#include "programs/belt/pages/MeasurementPageVM.h"
#include "programs/belt/tests/ModelSheave.h"
#include "testing/HallSignals.h"

namespace Kavrel::Orvo::Pulvo {
namespace {

// A belt unit behind the simulated Bluetooth service, with the signals of a machine hall.
class BeltHallWalk : public testing::Test {
 protected:
  static constexpr std::int32_t Serial = 70001;
  enum class Place { OnSheave, InHand, NoBeam };

  BeltHallWalk() {
    Bluetooth.Start({"adapter 0", FakeBlueZ::Unit(Address, Serial, static_cast<int>(DetectorTypes::Orvo_Pulvo),
                                                  {LEGuids::QKHANDLE_SERVICE_SUPPORT + "=write-without-response,notify",
                                                   LEGuids::QKHANDLE_PULVO_DATA + "=notify",
                                                   LEGuids::QKHANDLE_NODE_STATUS + "=read,notify",
                                                   LEGuids::QKHANDLE_BATTERY_DATA + "=read,notify"})});
    Open(Folder.path());
  }

  void Open(QString const& folder) {
    App.emplace(folder, false, Bluetooth.BusAddress);
    Frames = App->Frames.Frame.Subscribe([this] { OnFrame(); });
  }
  // Each third frame brings a reading, up to three times as fast as real time. On a busy machine the application would
  // see them seconds late and miss some. So in Put, its clock stands still until it has seen the reading in Sent, which
  // is sent again each second.
  void OnFrame() {
    Bluetooth.Poll(0);
    if (IsBehind()) {
      if (!Sent.Patience.hasExpired()) return App->FrameTime.Advance(-1.0 / FrameLoop::FramesPerSecond);
      // Meanwhile, the unit may have been given up. The application learns that, and asks again, by its own clock.
      App->FrameTime.Advance(0.1);
      return Send(Sent.Record);
    }
    if (++Frame % 3 != 0) return;
    std::this_thread::sleep_until(Next);
    Next = std::chrono::steady_clock::now() + std::chrono::milliseconds(50) / 3;
    double const time = App->Frames.Time();
    std::array<double, 3> y = Motor.Readings();
    QByteArray record;
    for (int i = 0; i < 3; ++i) {
      double const hand = Where == Place::InHand ? 3 + 2 * std::sin(2 * std::numbers::pi * time + i) : 0;
      Append(record, static_cast<float>(Where == Place::NoBeam ? 1e6 : y[i] + hand + Hall.Spot(time)));
      record.append('\0');
    }
    float const angle = 90 + static_cast<float>(Frame) / (1 << 17);  // grows with each reading
    Append(record, angle);
    record.append('\0');
    Hall.Send(time, [=, this] {
      if (IsRead() && HasSeen()) Sent = {App->Frames.Time(), angle, record};
      Send(record);
    });
  }
  void Send(QByteArray const& record) {
    Bluetooth.Notify(Address, LEGuids::QKHANDLE_PULVO_DATA, record);
    Sent.Patience.setRemainingTime(1000);
  }
  bool IsBehind() const {
    constexpr double UsualDelay = 0.1;  // s
    return IsPut && !HasSeen() && App->Frames.Time() - Sent.Time > UsualDelay;
  }
  PulvoDetectorModel const* Unit() const {
    auto const& places = App->Application.DeviceManager.Slots();
    return places.empty() ? nullptr : dynamic_cast<PulvoDetectorModel*>(places[0]->Selected());
  }
  bool IsRead() const { return ReadinessOf(Unit()) >= Readiness::Silent; }
  bool HasSeen() const { return !IsRead() || Unit()->DataView.InclinometerXY() >= Sent.Angle; }

  PulvoProgram& Program() { return dynamic_cast<PulvoProgram&>(*App->Application.Programs.Running()); }
  PulvoCalc const& Result() { return Program().MeasurementModel.Result(); }
  void WaitForProgram() {
    App->Until([&] { return dynamic_cast<PulvoProgram*>(App->Application.Programs.Running()); }, "the program");
    App->Until([&] { return !App->Application.Frame.Root.IsLoading(); }, "the first page");
    App->Until([&] { return App->Application.DeviceManager.Slots().at(0)->Select(Serial); }, "the unit");
  }
  void Begin() {
    App->Element("mainmenu/values");
    App->Application.Sessions.StartSession(ProgramType::Pulvo);
    App->Application.Sessions.StartProgram(ProgramType::Pulvo);
    WaitForProgram();
    Program().DataModel.SetDistanceF1F2(400);
    App->TapAtRest("prepare/next");
    App->Until([&] { return Program().MeasurementModel.MeasurementState() != PulvoMeasurementState::DetectorMissing; },
               "readings");
  }
  void Put(Place place, double seconds) {
    Where = place;
    IsPut = true;
    App->Run(seconds);
    IsPut = false;
  }
  void Finish() {
    Program().ShowFinalizeMeasurementCommand()->Execute();
    App->Write("root/name", "Fan");
    App->Tap("root/finish");
    App->Until([&] { return Program().DataModel.IsLocked(); }, "the end");
  }
  void Kill() {
    App->Run(1.1);  // what is live is stored each second
    App->Application.Sessions.WaitForDisk();
    QString const copy = Copies.filePath("killed");
    std::filesystem::copy(Folder.path().toStdString(), copy.toStdString(), std::filesystem::copy_options::recursive);
    App.reset();
    Where = Place::NoBeam;
    Open(copy);
    App->TapAtRest("mainmenu/pulvo");
    App->TapAtRest("root/continue");
    WaitForProgram();
  }
  void GoHome() {
    Program().HomeCommand()->Execute();
    App->Element("mainmenu/values");
  }

  QString const Address = "00:11:22:33:44:55";
  FakeBlueZ Bluetooth;
  FakeDetectors Detectors{Bluetooth, {{Address, Serial}}, DetectorTypes::Orvo_Pulvo};
  HallSignals Hall;
  ModelSheave Motor;
  Place Where = Place::NoBeam;
  QTemporaryDir Folder, Copies;
  std::optional<AppWindow> App;
  Subscription Frames;
  std::chrono::steady_clock::time_point Next;
  int Frame = 0;
  bool IsPut = false;
  // A reading that the application has to see. A radio that sends packets may lose those after it.
  struct {
    double Time = 0, Angle = 0;
    QByteArray Record;
    QDeadlineTimer Patience{};
  } Sent;
};

TEST_F(BeltHallWalk, OnlySteadyReadingsAreWritten) {
  struct Case {
    char const* Name;
    HallSignals Hall;
    std::function<void()> End;
  };
  HallSignals const quiet;
  HallSignals trembling, packets;
  trembling.SpotNoise = 0.06;
  packets.PacketTime = 1.3;
  auto const takeOff = [this] {
    Put(Place::InHand, 0.5);
    Put(Place::NoBeam, 2);
  };
  auto const leaveInHand = [this](char const* page) {
    return [this, page] {
      Put(Place::InHand, 1);
      App->TapText(page);
      App->Run(0.3);
      Put(Place::OnSheave, 2);
    };
  };
  Case const cases[] = {
      {"trembling sensors, taken off", trembling, takeOff},
      {"readings in packets, taken off", packets, takeOff},
      {"in the hand, Report", quiet, leaveInHand("Report")},
      {"in the hand, Prepare", quiet, leaveInHand("Prepare")},
      {"finished in the hand", quiet,
       [this] {
         Put(Place::InHand, 1);
         Finish();
       }},
      {"killed in the hand", quiet,
       [this] {
         Put(Place::InHand, 1);
         Kill();
       }},
  };
  for (Case const& each : cases) {
    SCOPED_TRACE(each.Name);
    Hall = each.Hall;
    Motor = {.F2Higher = 4, .StandsOut = 1.5};
    Where = Place::NoBeam;
    Begin();
    Put(Place::InHand, 1);
    Put(Place::OnSheave, 5 + 7 * each.Hall.PacketTime);  // the values as found are settled
    Motor = {.StandsOut = -1};
    Put(Place::OnSheave, 3);
    EXPECT_FALSE(Program().MeasurementModel.IsRestless());
    each.End();
    double const noise = 4 * each.Hall.SpotNoise + 0.002;
    EXPECT_NEAR(Program().MeasurementModel.AsFound().Offset(), 1.5, noise);
    EXPECT_NEAR(Result().Offset(), -1, noise);
    GoHome();
  }
}

TEST_F(BeltHallWalk, WithoutASteadyReadingThereIsNoResult) {
  Begin();
  MeasurementPageVM& page = *Program().MeasurementVM;
  Put(Place::InHand, 0.1);
  Put(Place::NoBeam, 1);
  EXPECT_FALSE(Program().CanFinalize());
  EXPECT_TRUE(std::isnan(page.OffsetResultH.RealValue()));

  Put(Place::InHand, 2.5);
  EXPECT_EQ(page.Message(), "Keep the unit still");
  EXPECT_FALSE(page.ReportCommand()->CanExecute());
  App->Picture("belt-restless");
  Put(Place::OnSheave, 1);
  EXPECT_EQ(page.Message(), "");
  EXPECT_TRUE(page.ReportCommand()->CanExecute());
  Put(Place::InHand, 2.5);  // or the machine is being moved
  EXPECT_EQ(page.Message(), "");
}

}  // namespace
}  // namespace Kavrel::Orvo::Pulvo

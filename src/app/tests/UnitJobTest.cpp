#include <QTimer>

#include "app/tests/AppWindow.h"
#include "devices/bluez/tests/FakeBlueZ.h"
#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/bus/tests/ScriptedLevel.h"
#include "devices/bus/tests/ScriptedProbe.h"
#include "programs/values/ValuesProgram.h"
#include "programs/vibration/VibProgram.h"

// Random jobs in the real window, with units that have manners of their own: values are taken while they pause, are
// moved, lost and found again. Each value must be that of its unit, or a gap that the page announces.
namespace Kavrel::Orvo {
namespace {

// One that is read by the program, in any of its slots.
struct ReadUnit {
  QString Address;
  std::int32_t Serial;
  DetectorTypes Type;
  UnitManners Manners;
  double Value = 0;  // mm, mm/m, or what a probe measures more than usual
  bool IsOn = true, IsPausing = false;
  Dudoror::ScriptedLevel Level{Type == DetectorTypes::OrvoKem};
  Vexa::ScriptedVexaUnit Detector{};
  Probe::ScriptedProbe Probe{};
  QByteArray Received{};
};

class UnitJob {
 public:
  explicit UnitJob(unsigned seed) : m_Random(seed) {
    m_Service.Start({"adapter 0"});
    using enum DetectorTypes;
    if (Pick(3) == 0)
      Add(0, OrvoMek);  // its program takes only one
    else
      for (int i = 0, count = 1 + Pick(2); i < count; ++i) Add(i, std::array{OrvoHol_M, OrvoNuv, OrvoKem}[Pick(3)]);
    m_Program = HasProbe() ? "vib" : "values";
    m_Service.Written = [this](QString const& address, QString const& uuid, QByteArray const& data) {
      OnWritten(*std::ranges::find(m_Units, address, &ReadUnit::Address), uuid, data);
    };
    WriteFile(m_Folder.filePath("device.access_code.dat"), "CODE");
    m_App = std::make_unique<AppWindow>(m_Folder.path(), false, m_Service.BusAddress);
    m_Frames = App().Frames.Frame.Subscribe([this] { OnFrame(); });
  }
  AppWindow& App() { return *m_App; }

  void Run() {
    App().Tap("mainmenu/" + m_Program);
    HasProbe() ? ChooseProbe() : ChooseUnits();
    App().Element(m_Program + "/take");
    Take();
    for (int i = 0; i < 4; ++i) {
      Disturb();
      Take();
    }
  }
  std::string Done;

 private:
  int Pick(int count) { return static_cast<int>(m_Random() % static_cast<unsigned>(count)); }
  double Between(double low, double high) { return std::uniform_real_distribution(low, high)(m_Random); }

  void Add(int number, DetectorTypes type) {
    ReadUnit unit{"00:11:22:33:44:5" + QString::number(number), 70001 + number, type, UnitManners::Random(m_Random)};
    unit.Level.Manners = unit.Detector.Manners = unit.Probe.Manners = unit.Manners;
    unit.Detector.Serial = unit.Serial;
    unit.Detector.DeviceType = static_cast<std::uint8_t>(type);
    unit.Detector.Answers[Vexa::VexaMessageType::Rwci] =
        QByteArray::fromHex("01 01000000 02000000 03000000 04000000 05000000 06000000");
    QStringList characteristics;
    if (type == DetectorTypes::OrvoMek)
      characteristics = unit.Probe.Characteristics();
    else if (type == DetectorTypes::OrvoHol_M)
      characteristics = FakeBlueZ::DetectorCharacteristics();
    else
      for (QString const& uuid : Dudoror::Channels) characteristics << uuid + "=write,notify";
    if (unit.Manners.Has(Manner::HasNoBattery))
      characteristics.removeIf(
          [](QString const& characteristic) { return characteristic.startsWith(LEGuids::QKHANDLE_BATTERY_DATA); });
    m_Service.Do(FakeBlueZ::Unit(unit.Address, unit.Serial, static_cast<int>(type), characteristics));
    Done += EnumName(type).toStdString();
    for (Manner const manner : unit.Manners) Done += ' ' + std::to_string(static_cast<int>(manner));
    Done += "; ";
    m_Units.push_back(std::move(unit));
    Move(m_Units.back());
  }
  void Move(ReadUnit& unit) { unit.Value = std::round(Between(-400, 400)) / 100; }

  // --- The units
  void OnWritten(ReadUnit& unit, QString const& uuid, QByteArray const& data) {
    std::vector<Dudoror::DataPackage> answer;
    if (unit.Type == DetectorTypes::OrvoMek) {
      unit.Probe.Velocity = UsualVelocity + unit.Value;
      unit.Probe.Speed = UsualSpeed + unit.Value;
      answer = unit.Probe.Write(data);
    } else if (unit.Type != DetectorTypes::OrvoHol_M) {
      answer = unit.Level.Write({uuid, data});
    } else {
      if (Vexa::SRecord::Decode(unit.Received += data).State == Vexa::SRecord::State::Unfinished) return;
      QByteArray const frame = unit.Detector.Answer(std::exchange(unit.Received, {}));
      for (qsizetype at = 0; at < frame.size(); at += 20) answer.push_back({uuid, frame.mid(at, 20)});
    }
    bool const isLate = unit.Manners.Has(Manner::AnswersLate);
    QTimer::singleShot(isLate ? 700 : 0, &m_Answers,
                       [this, address = unit.Address, answer] { Notify(address, answer); });
  }
  void Notify(QString const& address, std::vector<Dudoror::DataPackage> const& packages) {
    for (auto const& [uuid, data] : packages) m_Service.Notify(address, uuid, data);
  }
  // Each third frame brings a reading of each unit. The application's clock goes no faster than real time, in which
  // units answer.
  void OnFrame() {
    m_Service.Poll(0);
    if (App().Frames.FrameCount() % 3 != 0) return;
    std::this_thread::sleep_until(m_Next);
    m_Next = std::chrono::steady_clock::now() + std::chrono::milliseconds(50);
    for (ReadUnit& unit : m_Units) {
      Notify(unit.Address, unit.Probe.Rest());
      if (!unit.IsOn || unit.IsPausing || unit.Type == DetectorTypes::OrvoMek) continue;
      if (unit.Type != DetectorTypes::OrvoHol_M) {
        unit.Level.Slope = unit.Value / 1000;
        Notify(unit.Address, unit.Level.Measure());
        continue;
      }
      QByteArray record(4, '\0');
      for (double const value : {0.0, -unit.Value, unit.Manners.Has(Manner::NoAngle) ? 1e6 : 0.0})
        Append(record, static_cast<float>(value));
      m_Service.Notify(unit.Address, LEGuids::QKHANDLE_MEASUREMENT_DATA, record);
    }
  }
  void SetIsOn(ReadUnit& unit, bool isOn) {
    unit.IsOn = isOn;
    if (!isOn) unit.Level.SwitchOff(), unit.Probe.SwitchOff();
    unit.Received.clear();
    m_Service.Do("away " + unit.Address + (isOn ? " 0" : " 1"));
  }

  // --- The user
  bool HasProbe() const { return m_Units[0].Type == DetectorTypes::OrvoMek; }
  template <class T>
  T& Program() {
    return dynamic_cast<T&>(*App().Application.Programs.Running());
  }
  void ChooseProbe() {
    App().Tap("vib/choose");
    App().Tap("devicelists//" + QString::number(m_Units[0].Serial));  // the slot has no name
    App().Application.Dialogs.Popups.CloseAll();
  }
  void ChooseUnits() {
    App().Element("values/addC");
    for (std::size_t i = 0; i < m_Units.size(); ++i)
      App().Tap(QString("values/place%1/%2").arg(QChar('A' + static_cast<char>(i))).arg(m_Units[i].Serial));
    App().Until([this] { return Program<Values::ValuesProgram>().Logic.CanManualTakeValue(); }, "the units");
    App().Tap("values/measure");
  }
  // The slots that the page names as missing.
  QStringList Missing() {
    if (!HasProbe()) return Program<Values::ValuesProgram>().Logic.SlotsWithoutValues();
    auto const state = Program<Vib::VibProgram>().MeasurementModel.MeasurementState();
    return state == Vib::VibMeasurementState::Ready ? QStringList() : QStringList("A");
  }
  std::size_t Count() {
    return HasProbe() ? Program<Vib::VibProgram>().DataModel.DetectorValues().size()
                      : Program<Values::ValuesProgram>().DataModel.SavedValues().size();
  }
  // What the newest value holds of a unit. Each number should be the unit's value.
  std::vector<double> Taken(std::size_t unit) {
    if (HasProbe()) {
      auto const& reading = *Program<Vib::VibProgram>().DataModel.LastDetectorValue();
      return {reading.Velocity - UsualVelocity, reading.RPM - UsualSpeed};
    }
    auto const& values = Program<Values::ValuesProgram>().DataModel.SavedValues().back().Points.at(unit).Values;
    if (auto const* const laser = std::get_if<Values::LaserDevicePoint>(&values))
      return {1000 * laser->TiltX, 2000 * laser->TiltY, 3000 * laser->TiltZ};
    if (auto const* const level = std::get_if<Values::LevelDevicePoint>(&values)) return {1000 * level->TiltX};
    auto const* const psd = std::get_if<Values::PsdDevicePoint>(&values);
    return {psd ? psd->PsdY : NAN};
  }

  void Disturb() {
    ReadUnit& unit = m_Units[static_cast<std::size_t>(Pick(static_cast<int>(m_Units.size())))];
    int const event = Pick(5);
    Done += std::array{"move, ", "pause, ", "main menu, ", "lost and found, ", ""}[event];
    if (event == 0) Move(unit);
    if (event == 1) {
      unit.IsPausing = true;
      App().Frames.Queue([&unit] { unit.IsPausing = false; }, 1.2);
      App().Run(0.7);
    }
    if (event == 2) {
      App().TapText("Menu");
      App().TapText("Main menu");
      App().Element("mainmenu/" + m_Program);
      App().Run(Between(0, 10));
      App().Tap("mainmenu/" + m_Program);
      App().Tap("root/continue");
      App().Element(m_Program + "/take");
    }
    if (event == 3) {
      SetIsOn(unit, false);
      if (Pick(2) == 0) App().Until([this] { return !Missing().isEmpty(); }, "a message about the lost unit");
      Move(unit);
      SetIsOn(unit, true);
    }
    if (event == 1) return;
    App().Run(2);  // the filters settle
    App().Until([this] { return Missing().isEmpty(); }, "all units");
    App().Run(1);
  }
  void Take() {
    std::size_t const count = Count();
    QStringList missing = Missing();
    auto const isTaken = [&] { return Count() > count; };
    // A pause that grows to a loss ends the waiting; the page names the unit, and the user taps again. So he does when
    // a probe takes no reading, which the page says after 15 s.
    for (int taps = 0; taps < 5 && !isTaken(); ++taps) {
      App().Tap(m_Program + "/take");
      for (int i = 0; i < 50 && !isTaken(); ++i) App().Run(0.1);
    }
    if (!isTaken()) throw std::runtime_error("No value");
    missing += Missing();
    for (std::size_t i = 0; i < m_Units.size(); ++i) {
      for (double const taken : Taken(i)) {
        if (std::abs(taken - m_Units[i].Value) < 0.005) continue;
        if (std::isnan(taken) && missing.contains(QChar('A' + static_cast<char>(i)))) continue;
        throw std::runtime_error(std::to_string(taken) + " instead of " + std::to_string(m_Units[i].Value));
      }
    }
  }

  static constexpr double UsualVelocity = 10, UsualSpeed = 25;  // mm/s and turns a second
  std::mt19937 m_Random;
  FakeBlueZ m_Service;
  std::vector<ReadUnit> m_Units;
  QString m_Program;  // the name of its tile and of its page
  QTemporaryDir m_Folder;
  std::unique_ptr<AppWindow> m_App;
  Subscription m_Frames;
  std::chrono::steady_clock::time_point m_Next;
  QObject m_Answers;
};

TEST(UnitJobTest, EachUnitIsReadWhateverItsManners) {
  int const first = qEnvironmentVariableIntValue("ORVO_SEED"), wanted = qEnvironmentVariableIntValue("ORVO_JOBS");
  if (wanted == 0) GTEST_SKIP() << "Each job takes half a minute of real time. ORVO_JOBS=10 ORVO_SEED=1 runs ten.";
  for (int seed = first; seed < first + wanted; ++seed) {
    UnitJob job(static_cast<unsigned>(seed));
    std::string fault;
    try {
      job.Run();
    } catch (std::exception const& exception) {
      fault = exception.what();
      job.App().Picture("unit-job-" + QString::number(seed));
    }
    EXPECT_EQ(fault, "") << "seed " << seed << ": " << job.Done;
    std::printf("seed %d: %s\n", seed, job.Done.c_str());
    std::fflush(stdout);
  }
}

}  // namespace
}  // namespace Kavrel::Orvo

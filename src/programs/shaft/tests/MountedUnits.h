#pragma once

#include <QRegularExpression>

#include "devices/services/filters/FilterChains.h"
#include "programs/framework/tests/AnswerDialog.h"
#include "programs/framework/tests/ProgramFixture.h"
#include "programs/shaft/ShaftProgram.h"
#include "programs/shaft/model/tests/MachineRig.h"
#include "programs/shaft/tests/Plant.h"

namespace Kavrel::Orvo::Shaft {

// A technician's units on the random machines, and the shaft program that reads them.
class MountedUnits : public RunningProgram<ShaftProgram>, protected MeasuredPlant {
 protected:
  MountedUnits(ProgramType type, unsigned seed) : RunningProgram(type), MeasuredPlant(seed), m_Type(type) {
    for (int extra = Data().IsTrain() ? Pick(3) : 0; extra > 0; --extra) Data().AddMachine();
    AreOnRods = true;
    Build();
    if (seed % 2 == 1) EnterHall(Hall::Random(seed));
    SetFilter(OneIn(2) ? Pick(8) : 0);
    m_Rig.IsUpright = m_Type == ProgramType::Vertical;
    // A machine that is not level.
    if (!m_Rig.IsUpright && OneIn(4)) Data().SetZeroInclinometer(static_cast<float>(m_Rig.Tilt = Between(-40, 40)));
    TakeOtherUnits();
    Mount(0);
  }

  static constexpr double Degree = std::numbers::pi / 180;

  ShaftDataModel& Data() const override { return Program->DataModel; }
  ShaftMeasurementInstanceHandler& Handler() { return Program->MeasurementModel.InstanceHandler; }
  // Alerts are read and closed.
  template <class Page = VM>
  Page& Show(ShaftFSMEvent event) {
    Over.Popups.CloseAll();
    Program->SendEvent(event);
    Over.Popups.CloseAll();
    return dynamic_cast<Page&>(*Program->CurrentVM());
  }

  // Of another kind, or with other numbers.
  void TakeOtherUnits() {
    using enum DetectorTypes;
    std::vector<std::pair<DetectorTypes, DetectorTypes>> units{{OrvoGar_M, OrvoGar_S}, {OrvoHol_M, OrvoHol_S}};
    if (Data().MachineCount() <= 3) units.emplace_back(OrvoFex_M, OrvoFex_S);
    if (m_Type == ProgramType::Shaft) units.emplace_back(OrvoBax_LM_M_18, OrvoBax_LM_S_18);
    if (m_Type == ProgramType::Shaft || m_Type == ProgramType::Vertical) {
      units.emplace_back(OrvoCuv_LM_M_28, OrvoCuv_LM_S_28);
    }
    m_Mountings = {units[Pick(static_cast<int>(units.size()))], m_LastSet += 10, {}, {}};
    ConnectUnits();
  }
  void ConnectUnits() {
    auto const [m, s] = m_Mountings.Units;
    m_Rig.Machine.FixtureOffset = DetectorDatabase::Find(m)->Psd->FixtureOffset;
    m_Rig.Set = m_Mountings.Set;
    m_Rig.Connect(m, s);
  }

  void EnterHall(Hall const& hall) {
    m_Rig.Hall = hall;
    m_Rig.IsInHall = true;
    SetNoise(hall);
    Spots.Lasting += LongestRod() * (1 - std::cos(hall.Play * Degree));
  }
  // Or a stronger one, the more the values jump, but no further than a value takes a quarter of a minute, and not with
  // a slow radio.
  void SetFilter(int level) {
    if (m_Rig.Hall.ReadingInterval() > 0.5) return;
    HallSignals const& unit = m_Rig.Hall.S;
    double const patience = unit.PauseTime > 0 ? std::min(15.0, (unit.PauseInterval - unit.PauseTime) / 2) : 15;
    double const interval = std::max(MachineRig::ReadingTime, m_Rig.Hall.ReadingInterval());
    level = std::clamp(static_cast<int>((unit.SpotNoise + unit.Vibration) / 0.01), level, 7);
    // As many readings as a value needs, which has a longer filter than the live view of the same level.
    auto const seconds = [=](int filter) { return SettlingReadings(filter + 1) * interval; };
    while (level > 0 && seconds(level) > patience) --level;
    Manager.SetCurrentFilterLevel(level);
    m_FilterTime = level > 0 ? seconds(level) : 0;
  }
  // With a slow radio or a filter, nobody goes on before the values are live and stand still.
  void WaitInHall() {
    if (!m_Rig.IsInHall && m_FilterTime == 0) return;
    m_Rig.Rest();
    m_Rig.Rest(m_FilterTime);
  }

  void Mount(int coupling) {
    if (m_UnitsAt != coupling) {
      m_MountedSinceBegun.insert(std::exchange(m_UnitsAt, coupling));
      bool const isHit = std::exchange(m_Rig.Hit, false);
      m_Rig.Rest();
      m_Rig.Hit = isHit;
    }
    MeasuredPlant::Mount(m_Rig.Machine, coupling);
    if (m_Mountings.Last.count(coupling) == 0) MountUnits(coupling, MeasurementMethod::Swaylo);
    std::tie(m_Rig.Bodies, m_Rig.AreCoupled) = m_Mountings.Last.at(coupling);
    m_Rig.TurnS(m_Rig.AngleS);
  }
  // Before a measurement. On coupled shafts the two may stand two degrees apart, but lines and clock positions must
  // match.
  void MountUnits(int coupling, MeasurementMethod method) {
    bool const areCoupled = !Data().IsDetachedCardan() && method != MeasurementMethod::UncoupledSweep;
    bool const mustMatch = method == MeasurementMethod::NineTwelveThree || m_Rig.Bodies.IsLine || m_Rig.Hall.Play > 1;
    // With the play and the crooked sensors, no more than the 3 degrees from which the page accepts values again.
    double const apart = !areCoupled ? 0 : mustMatch ? std::min(0.5, 2.6 - m_Rig.Hall.Play / 2) : 2;
    double const rod = Between(LongestRod() / 3, LongestRod());
    RayTrace bodies = m_Rig.Bodies;
    bodies.HeldAt.reset();
    bodies.Aim = Between(-1, 1);
    for (auto* const body : {&bodies.S, &bodies.M})
      *body = {rod + Between(-1.5, 1.5), 0, Between(-1, 1), Between(-1, 1), Between(-0.2, 0.2)};
    bodies.M.Apart = Between(-apart, apart);
    m_Mountings.Last[coupling] = {bodies, areCoupled};
    m_MountedSinceBegun.erase(coupling);
  }
  // Higher or lower than before, on rods that are a bit unequal, and aimed again.
  void MountNearlyAsBefore(int coupling) {
    RayTrace& bodies = m_Mountings.Last[coupling].first;
    bodies.Aim += (OneIn(2) ? 1 : -1) * Between(0.15, 0.3);
    for (auto* const body : {&bodies.S, &bodies.M}) body->Rod += Between(-0.3, 0.3);
  }
  // In mm. With much play, only short ones keep the beams on the detectors.
  double LongestRod() const { return std::min(250.0, 5 / std::sin(m_Rig.Hall.Play * Degree + 1e-6)); }

  void GoTo(int coupling) {
    if (Data().IsLocked()) Program->Unlock();
    Show(ShaftFSMEvent::Prepare);
    Data().SetCurrentCouplingIndex(coupling);
    Mount(coupling);
  }
  // The coupling that it names last is where it wants the units.
  void FollowPage() { Mount(CouplingInMessage().value_or(m_UnitsAt)); }
  std::optional<int> CouplingInMessage() const {
    auto const* const page = dynamic_cast<IMessager*>(Program->CurrentVM());
    static QRegularExpression const place("^(?!Enter|.*To keep).*coupling (\\d)");
    auto const named = place.match(page ? page->Message() : QString());
    return named.hasMatch() ? std::optional(named.captured(1).toInt() - 1) : std::nullopt;
  }

  // Without the changes that an orderly end would store.
  void Kill() {
    Sessions.CompleteAutoSave();
    QString const document = Document();
    Close();
    Sessions.DropSession();
    Continue(document);
  }
  void Continue(QString const& path, bool isNewCheck = false) {
    Load(path, isNewCheck);
    Show(ShaftFSMEvent::Prepare);
  }
  void Load(QString const& path, bool isNewCheck = false) {
    if (!Sessions.LoadSession(path).Successful()) throw std::runtime_error("Not opened: " + path.toStdString());
    if (isNewCheck && OneIn(2)) {  // from the opened job
      Open();
      Program->SendEvent(ShaftFSMEvent::Result);
      Close();
    }
    if (isNewCheck) Sessions.BeginNewCheck();
    Open();
    ConnectUnits();  // the other job may not accept them
  }

  ProgramType m_Type;
  MachineRig m_Rig{*this};
  double m_FilterTime = 0;  // in seconds, until a value stands still
  // The units, and by coupling: how they are mounted, and whether its shafts are coupled.
  struct Mountings {
    std::pair<DetectorTypes, DetectorTypes> Units;
    std::int32_t Set;
    std::map<int, std::pair<RayTrace, bool>> Last, OfResult;
  } m_Mountings;
  std::int32_t m_LastSet = 0;
  int m_UnitsAt = 0;
  std::set<int> m_MountedSinceBegun;  // couplings where the units are mounted anew before a measurement goes on
  std::string m_Done;                 // besides the step itself
};

}  // namespace Kavrel::Orvo::Shaft

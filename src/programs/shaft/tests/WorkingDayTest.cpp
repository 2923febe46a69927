#include <random>

#include "programs/framework/tests/ProgramFixture.h"
#include "programs/shaft/ShaftProgram.h"
#include "programs/shaft/measure/MeasurementPageVM.h"
#include "programs/shaft/model/ShaftCalcContext.h"
#include "programs/shaft/model/tests/MachineRig.h"
#include "programs/shaft/prepare/PreparePageVM.h"
#include "programs/shaft/result/AdjustPageViewModel.h"
#include "programs/shaft/result/AdjustmentGuideVM.h"
#include "programs/shaft/result/ShimViewVM.h"

// A random working day: a technician measures, adjusts, changes the setup and leaves the job, in any order. After every
// step the results must agree with where the shafts really are.
namespace Kavrel::Orvo::Shaft {
namespace {

// A shaft in one plane, or the difference of two. z counts along the machines, from the first foot on.
struct Line {
  double AtZero = 0, Slope = 0;

  double At(double z) const { return AtZero + Slope * z; }
  static Line Through(double z1, double v1, double z2, double v2) {
    double const slope = z1 == z2 ? 0 : (v2 - v1) / (z2 - z1);
    return {v1 - slope * z1, slope};
  }
};
Line operator+(Line a, Line b) { return {a.AtZero + b.AtZero, a.Slope + b.Slope}; }
Line operator-(Line a, Line b) { return {a.AtZero - b.AtZero, a.Slope - b.Slope}; }
using Lines = ByDirection<Line>;
constexpr Line Unknown{NAN, NAN};

struct Place {  // of a coupling
  double S, C, M, AB;
};

// A measurement, or a move of a machine while the values were live.
struct WorkStep {
  int Measurement;  // the number of it, or of the one that was adjusted
  int Coupling;
  ByDirection<std::optional<Line>> Values;  // the right machine against the left one, from then on
  bool IsMove = false;
  bool IsAfterMove = false;
  int Neighbour = -1;  // the coupling at the other end of the machine that was moved, if there is one
};

struct Expected {
  std::vector<Lines> Found, Left;
  std::vector<bool> IsMoved;
};

// The machines and what was done to them.
struct Plant {
  std::vector<Lines> Shafts;
  std::vector<std::pair<double, double>> Ends;  // of the machines, at the units beside them
  std::vector<std::vector<double>> Feet;
  std::vector<Place> Places;
  std::vector<ByDirection<std::pair<double, double>>> Growth;               // at the first and the last foot
  std::map<std::pair<int, int>, ByDirection<std::optional<Line>>> Targets;  // by coupling and machine
  std::vector<WorkStep> Steps;
  std::vector<int> Unsure;               // couplings
  std::map<int, bool> IsBegunAfterMove;  // by coupling
  std::set<int> MovedBefore;             // couplings whose move is not among the steps any more
  int LastNumber = 0;
};

class WorkingDay : public RunningProgram<ShaftProgram>, private Plant {
 public:
  WorkingDay(ProgramType type, unsigned seed) : RunningProgram(type), m_Random(seed), m_Type(type) {
    for (int extra = Data().IsTrain() ? Pick(3) : 0; extra > 0; --extra) Data().AddMachine();
    Build();
    ConnectUnits();
  }
  void TestBody() override {}

  // Returns what was done; empty for nothing.
  std::string DoSomething() {
    int const coupling = Pick(Data().CouplingCount());
    int const what = Pick(20);
    if (what < 13 && !Data().IsLocked() && OneIn(6))
      return OneIn(2) ? MountElsewhere(coupling) : WorkAtWrongDistance(coupling, what < 7);
    if (what < 7) return Measure(coupling);
    if (what < 13) return Adjust(coupling);
    if (what < 15) return Leave(coupling);
    if (what == 15) return OneIn(2) ? OpenAnother() : Finish();
    if (Data().IsLocked()) return {};
    if (what == 16) return Delete();
    if (!Data().IsHorizontal()) return PutInShims();
    if (what == 17) return LockFeet();
    if (Data().IsDetachedCardan()) return {};
    if (Data().IsTrain() && OneIn(4)) return ChangeTrain();
    if (OneIn(4)) return ChangeCoupling(coupling);
    return what == 19 ? ExchangeMachine() : OneIn(2) ? EnterTarget(coupling) : EnterGrowth();
  }

  // Returns all differences from the truth.
  std::string Check() {
    if (Data().IsHorizontal()) CompareDistances();
    Expected const expected = Replay();
    Compare(ShaftCalcContext(Data(), CalculationObjectType::AsFound, true), expected.Found, "as found");
    Compare(ShaftCalcContext(Data(), CalculationObjectType::AsLeft, true), expected.Left, "as left");
    return m_Differences;
  }

 private:
  ShaftDataModel& Data() const { return Program->DataModel; }
  ShaftMeasurementInstanceHandler& Handler() { return Program->MeasurementModel.InstanceHandler; }
  // Alerts are read and closed.
  template <class Page = VM>
  Page& Show(ShaftFSMEvent event) {
    Over.Popups.CloseAll();
    Program->SendEvent(event);
    Over.Popups.CloseAll();
    return dynamic_cast<Page&>(*Program->CurrentVM());
  }
  int Pick(int count) { return std::uniform_int_distribution(0, count - 1)(m_Random); }
  double Between(double low, double high) { return std::uniform_real_distribution(low, high)(m_Random); }
  bool OneIn(int count) { return Pick(count) == 0; }

  // Machines of random sizes, none of them aligned.
  void Build() {
    for (int m = 0; m < Data().MachineCount(); ++m) PlaceMachine(m);
    if (!Data().IsHorizontal()) return Data().SetFlangeDiameter(300);
    for (int m = 0; m < Data().MachineCount(); ++m) PlaceFeet(m);
    if (OneIn(2)) Data().LockedFeet().Unlock();
  }
  // Behind the others.
  void PlaceMachine(int m) {
    double z = m > 0 ? Ends.back().second : 0;
    if (m > 0) {
      double const sm = std::round(Between(120, 600));
      double const sc = Data().IsDetachedCardan() ? 0 : std::round(sm * Between(0.2, 0.8));
      Data().Coupling(m - 1).SetSM(sm);
      Places.push_back({z, z + sc, z + sm, 0});
      if (!Data().IsDetachedCardan()) Data().Coupling(m - 1).SetSC(sc);
      if (Data().IsHorizontal() && !Data().IsDetachedCardan() && OneIn(4)) MountSpacer(m - 1);
      z += sm;
    }
    Ends.push_back({z, z + std::round(Between(400, 1500))});
    z = Ends.back().second;
    Shafts.push_back({Somewhere(z), Somewhere(z)});
    Feet.emplace_back();
    Growth.emplace_back();
  }
  void MountSpacer(int coupling) {
    Place& place = Places[coupling];
    Data().Coupling(coupling).SetCouplingType(TrainItemType::SpacerShaft);
    Data().Coupling(coupling).SetSC(place.C - place.S);
    Data().Coupling(coupling).SetAB(place.AB = std::round((place.M - place.C) * Between(0.3, 0.9)));
  }
  // Somewhere between the couplings, and enters their distances.
  void PlaceFeet(int machine) {
    auto const [start, end] = Ends[machine];
    auto& feet = Feet[machine];
    feet.resize(Data().CurrentFootCount(machine));
    for (int f = 0; f < std::ssize(feet); ++f) {
      feet[f] = start + std::round((end - start) * (f + Between(0.2, 0.8)) / std::ssize(feet));
      if (f > 0 || machine > 0) Data().SetDistanceValue(machine, f, feet[f] - (f > 0 ? feet[f - 1] : start));
    }
    bool const isLast = machine + 1 == Data().MachineCount();
    if (!isLast)
      Data().SetDistanceValue(machine, Data().CurrentFootCount(machine), end - (feet.empty() ? start : feet.back()));
  }
  // Near the common line at that place, within what the units can read.
  Line Somewhere(double z) {
    double const slope = Between(-0.0008, 0.0008);
    return {Between(-0.8, 0.8) - slope * z, slope};
  }

  void ConnectUnits() {
    using enum DetectorTypes;
    std::vector<std::pair<DetectorTypes, DetectorTypes>> units{{OrvoGar_M, OrvoGar_S}, {OrvoHol_M, OrvoHol_S}};
    if (Data().MachineCount() <= 3) units.emplace_back(OrvoFex_M, OrvoFex_S);
    if (m_Type == ProgramType::Shaft) units.emplace_back(OrvoBax_LM_M_18, OrvoBax_LM_S_18);
    if (m_Type == ProgramType::Shaft || m_Type == ProgramType::Vertical) {
      units.emplace_back(OrvoCuv_LM_M_28, OrvoCuv_LM_S_28);
    }
    m_Units = units[Pick(static_cast<int>(units.size()))];
    m_Rig.Machine.FixtureOffset = DetectorDatabase::Find(m_Units.first)->Psd->FixtureOffset;
    m_Rig.Bias = Between(-1, 1);
    m_Rig.IsUpright = m_Type == ProgramType::Vertical;
    // A machine that is not level.
    if (!m_Rig.IsUpright && OneIn(4)) Data().SetZeroInclinometer(static_cast<float>(m_Rig.Tilt = Between(-40, 40)));
    m_Rig.Connect(m_Units.first, m_Units.second);
  }

  Lines Relative(int coupling) const {
    Lines const &left = Shafts[coupling], &right = Shafts[coupling + 1];
    return {right.H - left.H, right.V - left.V};
  }
  // Puts the units on the shafts beside the coupling.
  void Mount(int coupling) {
    Place const& place = Places[coupling];
    Lines const relative = Relative(coupling);
    m_Rig.Machine.SM = place.M - place.S;
    m_Rig.Machine.SC = place.C - place.S;
    m_Rig.Machine.V = {relative.V.At(place.C), relative.V.Slope};
    m_Rig.Machine.H = {relative.H.At(place.C), relative.H.Slope};
  }
  void GoTo(int coupling) {
    if (Data().IsLocked()) Program->Unlock();
    Show(ShaftFSMEvent::Prepare);
    Data().SetCurrentCouplingIndex(coupling);
    Mount(coupling);
  }

  // Answers whether distances that are changed now were wrong, or the units are mounted elsewhere.
  void EnterDistances(int coupling, double sm, double sc, bool areElsewhere) {
    Show(ShaftFSMEvent::Result);  // each visit of the page asks once
    TryAnotherSetup(coupling, true, [&] { EnterDistance(coupling, &ShaftCoupling::SetSM, sm, areElsewhere); });
    TryAnotherSetup(coupling, false, [&] { EnterDistance(coupling, &ShaftCoupling::SetSC, sc, areElsewhere); });
    TryAnotherSetup(coupling, true, [] {});
  }
  void EnterDistance(int coupling, void (ShaftCoupling::*set)(double), double value, bool areElsewhere) {
    auto& page = Show<PreparePageVM>(ShaftFSMEvent::Prepare);
    (Data().Coupling(coupling).*set)(value);
    page.Mounting.Ask();
    if (Over.Popups.List().empty()) return;
    auto& question = dynamic_cast<Dialog&>(*Over.Popups.List().back()->Content());
    if (!OneIn(4)) return question.Buttons.At(areElsewhere)->Action->Execute();
    double const sm = Data().Coupling(coupling).SM();
    question.Dismiss();  // which puts both distances back
    Run(1);
    Data().Coupling(coupling).SetSM(sm);
    EnterDistance(coupling, set, value, areElsewhere);
  }
  // What is tapped by mistake and taken back changes nothing. Perhaps the user goes on before he notices it.
  void TryAnotherSetup(int coupling, bool canBeType, std::function<void()> const& goOn) {
    if (!Data().IsHorizontal() || OneIn(2)) return goOn();
    if (canBeType && !Data().IsDetachedCardan() && OneIn(2)) return TryAnotherType(coupling, goOn);
    if (Data().IsTrain() && m_Units.first != DetectorTypes::OrvoFex_M && OneIn(4)) {
      m_Done += "(one more)";
      Data().AddMachine();
      goOn();
      return Data().RemoveLastMachine();
    }
    TryAnotherMachine(coupling + Pick(2), goOn);
  }
  void TryAnotherType(int coupling, std::function<void()> const& goOn) {
    using enum TrainItemType;
    m_Done += "(type ";
    auto const type = Data().Coupling(coupling).CouplingType();
    Show(ShaftFSMEvent::Prepare);
    Data().Coupling(coupling).SetCouplingType(type == SpacerShaft ? ShortFlex : SpacerShaft);
    LeavePerhaps();
    bool const isNew = std::isnan(Data().Coupling(coupling).SC());
    if (isNew) goOn();
    LeavePerhaps();
    Data().Coupling(coupling).SetCouplingType(type);
    LeavePerhaps();
    m_Done += ')';
    if (!isNew) goOn();
  }
  // Or another number of feet.
  void TryAnotherMachine(int machine, std::function<void()> const& goOn) {
    m_Done += "(machine " + std::to_string(machine + 1) + ' ';
    auto const type = Data().Machine(machine).MachineType();
    int const count = Data().CurrentFootCount(machine);
    Show(ShaftFSMEvent::Result);  // it has a page of its own
    if (OneIn(3))
      Data().TrySetMachineType(machine, TrainItemType::EmptyShaft);
    else
      OneIn(2) ? Data().TryIncreaseFootCount(machine) : Data().TryDecreaseFootCount(machine);
    Show(ShaftFSMEvent::Prepare);
    goOn();
    Show(ShaftFSMEvent::Result);
    Data().TrySetMachineType(machine, type);
    Data().TrySetFootCount(machine, count);
    LeavePerhaps();
    m_Done += ')';
  }
  void LeavePerhaps() {
    if (OneIn(2)) return;
    m_Done += "leave ";
    Kill();
  }
  // Typed wrong, and corrected only after the work.
  std::string WorkAtWrongDistance(int coupling, bool isMeasuring) {
    double const sm = Data().Coupling(coupling).SM(), sc = Data().Coupling(coupling).SC();
    // They may follow, and would be emptied.
    if (Data().GetDistanceValue(coupling + 1, 0) < 50) return {};
    if (Data().GetDistanceValue(coupling, Data().CurrentFootCount(coupling)) < 50) return {};
    EnterDistances(coupling, sm + 40, sc + 30, false);
    m_IsDistanceWrong = true;
    std::string const done = isMeasuring ? Measure(coupling) : Adjust(coupling);
    m_IsDistanceWrong = false;
    EnterDistances(coupling, sm, sc, false);
    return done + " at a wrong distance" + std::exchange(m_Done, {});
  }
  // The machines stay, also when nothing was measured yet.
  std::string MountElsewhere(int coupling) {
    auto& [s, c, m, ab] = Places[coupling];
    auto &left = Ends[coupling], &right = Ends[coupling + 1];
    double const last = Feet[coupling].empty() ? left.first : Feet[coupling].back();
    double const first = Feet[coupling + 1].empty() ? right.second : Feet[coupling + 1].front();
    // Of a cardan shaft only S-M is entered, so S stays.
    bool const isCardan = Data().IsDetachedCardan();
    double const newS = isCardan ? s : std::round(s + Between(-60, 60)), newM = std::round(m + Between(-60, 60));
    if (first - s - (newM - newS) < 10 || newS < last + 10 || newM > first - 10 || (!isCardan && newS > c - 20) ||
        newM < c + ab + 50)
      return {};

    bool const isMeasured = Data().HasReadingsWithoutDistances(coupling);
    EnterDistances(coupling, newM - newS, isCardan ? NAN : c - newS, true);
    s = left.second = newS;
    m = right.first = newM;
    if (Data().IsHorizontal()) {
      bool const isLast = coupling + 2 == Data().MachineCount() && Feet[coupling + 1].empty();
      // They are calculated for units that have measured, and else entered.
      if (!isMeasured && !isLast) Data().SetDistanceValue(coupling + 1, 0, first - newM);
      if (!isMeasured) Data().SetDistanceValue(coupling, Data().CurrentFootCount(coupling), newS - last);
    }
    Unsure.push_back(coupling);
    return "mount elsewhere at " + std::to_string(coupling + 1) + std::exchange(m_Done, {});
  }
  std::string Measure(int coupling) {
    GoTo(coupling);
    return MeasureOn(Show<MeasurementPageVM>(ShaftFSMEvent::Measure));
  }
  // At the coupling that the page shows.
  std::string MeasureOn(MeasurementPageVM& page) {
    int const coupling = page.CurrentCouplingIndex();
    if (!Data().IsTrain() && Places[0].AB == 0 && !m_IsDistanceWrong) CompareRow(page);
    std::string const at = ' ' + std::to_string(coupling + 1);
    // A begun measurement may go on, or is undone.
    if (Handler().ValuesCount() == 0 || page.IsDone() || OneIn(2)) {
      while (!page.ChangeMeasurementMethodCommand()->CanExecute()) {
        (page.NewMeasurementCommand()->CanExecute() ? page.NewMeasurementCommand() : page.RemoveValueCommand())
            ->Execute();
      }
      MethodVM* const entry = page.AvailableMethods.At(Pick(page.AvailableMethods.Count()));
      page.ChangeMeasurementMethodCommand()->Execute(QVariant::fromValue(entry));
      Over.Popups.CloseAll();
      if (Handler().Method() != entry->Method) m_Differences += "another method; ";
      IsBegunAfterMove[coupling] = IsMoved(coupling);
    }
    auto const method = Handler().Method();
    std::string const how = EnumName(method).toStdString();
    Lines values = Relative(coupling);
    if (method == MeasurementMethod::Manual) {
      // With tools that are less exact.
      for (Direction const d : Directions) values[d].AtZero += Between(-0.05, 0.05);
      double const c = Places[coupling].C;
      Handler().TakeManualValue(values.V.At(c), values.V.Slope, values.H.At(c), values.H.Slope);
    } else if (!TakeValues(method)) {
      return "begin" + at + " by " + how;
    }
    auto const last = Data().LastMeasurement(coupling);
    if (!last || !last->HasCalculatedResult()) m_Differences += "no result; ";
    Steps.push_back({++LastNumber, coupling, {values.H, values.V}, false, IsBegunAfterMove[coupling]});
    std::erase(Unsure, coupling);
    return "measure" + at + " by " + how;
  }

  // Returns whether the measurement is finished.
  bool TakeValues(MeasurementMethod method) {
    using enum MeasurementMethod;
    if (method == Sweep) {
      double const start = Between(-180, 180);
      m_Rig.GoTo(start);
      Handler().TakeValue();
      m_Rig.Turn(start + (OneIn(2) ? 1 : -1) * Between(100, 330), 2);
      Handler().TakeValue();
      m_Rig.Rest();
      return true;
    }
    if (method == UncoupledSweep) {
      m_Rig.Measure(Handler(), method);
      return true;
    }
    int const before = Handler().ValuesCount(), end = method == MultiPoint ? 3 + Pick(5) : 3;
    auto const* const last = Data().CurrentMeasurement()->ValuesCollection().Last();
    double angle = last ? last->SUnit().Incl - m_Rig.Tilt : Between(-180, 180);
    for (int i = before; i < end; ++i) {
      if (i > 0 && i < 3 && OneIn(12)) return false;
      angle += Between(25, 48);
      double const position = method == NineTwelveThree ? 90 - 90 * i : angle;
      // Sometimes the value is undone and taken again.
      if (Take(position) && OneIn(8)) {
        Handler().RemoveLastValue();
        Take(position);
      }
    }
    return true;
  }
  bool Take(double angle) {
    int const before = Handler().ValuesCount();
    m_Rig.TakePoint(Handler(), angle);
    if (Handler().ValuesCount() == before + 1) return true;
    m_Differences += "no value; ";
    return false;
  }
  // Moves one of the coupling's machines while its values are live.
  std::string Adjust(int coupling) {
    auto const last = Data().LastMeasurement(coupling);
    if (!last || !last->CanCalculateResult() || std::ranges::count(Unsure, coupling) > 0) return {};
    GoTo(coupling);
    m_Rig.GoTo(45);  // between all positions
    if (OneIn(4)) TryMovesInGuide();
    auto& page = Show<AdjustPageViewModel>(ShaftFSMEvent::Adjust);
    int machine = coupling + 1;
    if (Data().IsTrain()) {
      m_Rig.Rest(0.2);
      if (OneIn(2)) machine = coupling;
      auto* const command = machine == coupling ? page.AdjustLeftCommand() : page.AdjustRightCommand();
      if (!command->CanExecute()) return {};
      command->Execute();
    }
    std::string how;
    do {
      how += MoveInSight(page, *last, machine, coupling);
    } while (OneIn(4));
    m_Rig.Rest(0.5);
    if (OneIn(4)) InterruptLive();
    if (!m_IsDistanceWrong) Compare(*Program->MeasurementModel.LiveHandler.Context(), Replay().Left, "live");
    if (Data().IsHorizontal() && OneIn(3)) {
      how += OneIn(3) ? CarryUnitsOn(machine) : TakeUnitsOff(last->Method());
    }
    if (Data().IsHorizontal() && OneIn(4)) {
      Kill();
      how += ", then a kill";
    }
    Show(OneIn(2) ? ShaftFSMEvent::Result : ShaftFSMEvent::Prepare);
    return "move machine " + std::to_string(machine + 1) + " at " + std::to_string(coupling + 1) + how;
  }
  // They must change nothing.
  void TryMovesInGuide() {
    Show<AdjustPageViewModel>(ShaftFSMEvent::Adjust).AdjustmentGuideCommand()->Execute();
    auto* const guide = dynamic_cast<AdjustmentGuideVM*>(Program->CurrentVM());
    if (!guide) return;
    for (auto const& box : guide->FootFields()->Fields[Direction::V]) {
      box->TapCommand()->Execute();
      guide->AddSimulationValue()->Execute();
    }
    guide->BackCommand()->Execute();
  }
  // By one of the live methods that the page offers.
  std::string MoveInSight(AdjustPageViewModel& page, ShaftMeasurementInstance const& measurement, int machine,
                          int coupling) {
    std::vector<Direction> planes{Direction::V, Direction::H};
    if (OneIn(2)) std::swap(planes[0], planes[1]);
    if (OneIn(2)) planes.pop_back();
    std::string how;
    if (measurement.Method() == MeasurementMethod::NineTwelveThree) {
      for (Direction const plane : planes) AdjustAtPosition(page, machine, coupling, plane);
      how = " at clock positions";
      // In a train, what is stored with it depends on the distances of that time.
    } else if (page.SupportsLive360() && !(Data().IsTrain() && m_IsDistanceWrong) && OneIn(3)) {
      page.SetLive360()->Execute();
      m_Rig.GoTo(Between(-180, 180));
      m_Rig.Rest(3);
      planes = {Direction::V, Direction::H};
      Move(machine, coupling, planes);
      how = " at any angle";
    } else {
      bool const isWide = page.InclinometerLiveModeSelectionAvailable() && OneIn(2);
      (isWide ? page.SetWideLive() : page.SetNarrowLive())->Execute();
      double const window = isWide ? 40 : 1.5;
      for (Direction const plane : planes) {
        m_Rig.GoTo((plane == Direction::V ? 0 : 90) + (OneIn(2) ? 180 : 0) + Between(-window, window));
        Move(machine, coupling, {plane});
        if (OneIn(2)) m_Rig.Turn(m_Rig.AngleS + Between(50, 80), 3);
      }
      how = isWide ? " wide" : " narrow";
    }
    for (Direction const plane : planes) how += plane == Direction::V ? " V" : " H";
    return how;
  }
  // An arm in the beam, a lost link or a sleep, during which nothing moves. The page must not ask.
  void InterruptLive() {
    Over.Popups.CloseAll();
    int const cause = Pick(3);
    m_Rig.Hit = cause != 0;
    if (cause == 1) m_Rig.List(UnitType::M, DetectorState::Connecting);
    m_Rig.Rest(0.5);
    Time.Advance(OneIn(2) ? Between(0, 4) : Between(5, 600));
    m_Rig.Read();
    m_Rig.Hit = true;
    m_Rig.List(UnitType::M, DetectorState::Connected);
    m_Rig.Rest();
    if (!Over.Popups.List().empty()) m_Differences += "a question without a reason; ";
  }
  // M first, while the page is still open. Returns what was done.
  std::string TakeUnitsOff(MeasurementMethod method) {
    m_Rig.Rest(1);
    // With uncoupled shafts a resting unit may have been turned alone.
    bool const isHeldStill =
        method != MeasurementMethod::NineTwelveThree && method != MeasurementMethod::UncoupledSweep && OneIn(3);
    if (OneIn(3)) {
      m_Rig.Hit = false;
      m_Rig.Rest(Between(0.1, 8));
      m_Rig.Hit = true;
      m_Rig.AngleM += Between(5, 20);
    }
    double const turn = OneIn(2) ? Between(0.4, 2) : -Between(0.4, 2);
    for (int i = 5 + Pick(25); i > 0; --i) {  // by more than the play of a coupling
      m_Rig.AngleM += turn;
      m_Rig.Machine.V.Offset += 0.05;
      m_Rig.Machine.H.Offset += 0.03;
      m_Rig.Read();
    }
    if (isHeldStill) m_Rig.Rest(Between(0.1, 1.8));
    if (OneIn(2)) {
      m_Rig.Hit = false;
      m_Rig.Rest(Between(0.1, 4));
    }
    if (OneIn(2)) Show(ShaftFSMEvent::Prepare);
    m_Rig.Hit = true;
    return ", then the units are taken off";
  }
  // To any coupling, where M is mounted higher, while the page still shows this one.
  std::string CarryUnitsOn(int movedMachine) {
    if (Program->MeasurementModel.LiveHandler.CurrentLiveMethod() == OffsetAngleLiveMethod::None) return {};
    if (Feet[movedMachine].empty()) return {};
    m_Rig.Rest(1);
    Over.Popups.CloseAll();
    m_Rig.Hit = false;
    m_Rig.Rest(0.5);
    Time.Advance(Between(5, 600));
    Mount(Pick(Data().CouplingCount()));
    auto& machine = m_Rig.Machine;
    double const lean = Between(2, 3) / (machine.SM - 2 * machine.FixtureOffset);
    for (auto* const plane : {&machine.V, &machine.H}) {
      plane->Offset += lean * (machine.SC - machine.FixtureOffset);
      plane->Angle += lean;
    }
    m_Rig.Hit = true;
    m_Rig.Rest(3);
    if (Over.Popups.List().empty()) m_Differences += "no question after a break; ";
    Over.Popups.CloseAll();
    m_Rig.Rest(1);
    return ", then the units are carried on";
  }
  // Without the changes that an orderly end would store.
  void Kill() {
    Sessions.CompleteAutoSave();
    QString const document = Document();
    Close();
    Sessions.DropSession();
    Continue(document);
  }
  void AdjustAtPosition(AdjustPageViewModel& page, int machine, int coupling, Direction plane) {
    bool const isOpposite = OneIn(2);
    if (plane == Direction::V) {
      m_Rig.Turn(isOpposite ? 180 : 0, 3);
      (isOpposite ? page.SetAdjustmentModeSixOClock() : page.SetAdjustmentModeTwelveOClock())->Execute();
    } else {
      m_Rig.Turn(isOpposite ? -90 : 90, 3);
      (isOpposite ? page.SetAdjustmentModeThreeOClock() : page.SetAdjustmentModeNineOClock())->Execute();
    }
    m_Rig.Rest(OneIn(2) ? 0.5 : 1);
    Move(machine, coupling, {plane});
    page.SetAdjustmentModeNotLive()->Execute();
  }
  // Into line with the other machine, or not.
  void Move(int machine, int coupling, std::vector<Direction> const& planes) {
    int const other = machine == coupling ? coupling + 1 : coupling;
    int const neighbour = machine == coupling ? coupling - 1 : coupling + 1;
    WorkStep step{NumberOfLast(coupling), coupling, {}, true};
    step.Neighbour = neighbour;
    for (Direction const d : planes) {
      Shafts[machine][d] = OneIn(3) ? Shafts[other][d] : Somewhere(Places[coupling].C);
      step.Values[d] = Relative(coupling)[d];
    }
    Mount(coupling);
    if (OneIn(5)) LoseUnit();
    m_Rig.Rest(Between(1.5, 7));
    Steps.push_back(step);
  }
  // The M detector sends nothing for a while, perhaps long enough to lose its connection. The machine has moved, so the
  // page asks after a longer break.
  void LoseUnit() {
    Over.Popups.CloseAll();
    m_Rig.IsMAway = true;
    m_Rig.Rest(Between(0.1, 3.5));
    bool const isLong = OneIn(3);
    if (isLong) m_Rig.Rest(6);
    if (OneIn(2)) {
      m_Rig.List(UnitType::M, DetectorState::Connecting);
      m_Rig.Rest(1);
      m_Rig.List(UnitType::M, DetectorState::Connected);
    }
    m_Rig.IsMAway = false;
    m_Rig.Rest();
    if (Over.Popups.List().empty()) return;
    auto& dialog = dynamic_cast<Dialog&>(*Over.Popups.List().back()->Content());
    if (!isLong) m_Differences += "unexpected: " + dialog.Title().toStdString() + "; ";
    dialog.Buttons.At(0)->Action->Execute();
  }
  int NumberOfLast(int coupling) const {
    int number = 0;
    for (WorkStep const& step : Steps) {
      if (!step.IsMove && step.Coupling == coupling) number = step.Measurement;
    }
    return number;
  }

  std::string PutInShims() {
    if (!Data().HasCompleteMeasurement()) return {};
    GoTo(0);
    auto& page = Show<AdjustPageViewModel>(ShaftFSMEvent::Adjust);
    if (!page.OpenShimViewCommand()->CanExecute()) return {};
    page.OpenShimViewCommand()->Execute();
    bool const areNew = !Data().IsShimmed();
    dynamic_cast<ShimViewVM&>(*Program->CurrentVM()).BackCommand()->Execute();
    if (areNew) {
      dynamic_cast<Dialog&>(*Over.Popups.List().back()->Content()).Buttons.At(0)->Action->Execute();
      Shafts[1] = {Somewhere(Places[0].C), Somewhere(Places[0].C)};
      Steps.push_back({NumberOfLast(0), 0, {Unknown, Unknown}, true});
      Unsure.push_back(0);
    }
    Show(ShaftFSMEvent::Prepare);
    return "shims";
  }

  // A measurement, or first its adjustments.
  std::string Delete() {
    std::vector<std::shared_ptr<ShaftMeasurementInstance>> finished = Data().Instances();
    std::erase_if(finished, [](auto const& measurement) { return !measurement->HasCalculatedResult(); });
    if (finished.empty()) return {};
    int const chosen = Pick(static_cast<int>(finished.size())), coupling = finished[chosen]->Index();
    auto const isThere = [=](auto const& measurement) { return measurement->Index() == coupling; };
    auto before = std::count_if(finished.begin(), finished.begin() + chosen, isThere);
    int const number = std::ranges::find_if(Steps, [&](WorkStep const& step) {
                         return !step.IsMove && step.Coupling == coupling && before-- == 0;
                       })->Measurement;
    bool const isAdjusted = finished[chosen]->AdjustmentCollection().Count() > 0;
    if (isAdjusted && IsBasisOfOthers(number)) return {};
    isAdjusted ? Data().RemoveAdjustment(*finished[chosen]) : Data().RemoveMeasurement(*finished[chosen]);
    RemoveSteps([=](WorkStep const& step) { return step.Measurement == number && step.IsMove == isAdjusted; });
    // What is shown now may be from before a move. It must be measured before it is adjusted.
    for (int const c : {coupling - 1, coupling, coupling + 1}) Unsure.push_back(c);
    return (isAdjusted ? "delete adjustment " : "delete measurement ") + std::to_string(number);
  }

  // The machines stay where they were moved to.
  void RemoveSteps(std::function<bool(WorkStep const&)> const& isRemoved) {
    for (WorkStep const& step : Steps) {
      if (!step.IsMove || !isRemoved(step)) continue;
      MovedBefore.insert(step.Coupling);
      if (step.Neighbour < Data().CouplingCount()) MovedBefore.insert(step.Neighbour);
    }
    std::erase_if(Steps, isRemoved);
  }
  bool IsMoved(int coupling) {
    // With the last value the whole work is deleted.
    bool const isBlank = std::ranges::none_of(
        Data().Instances(), [](auto const& done) { return done->ValuesCount() > 0 || done->HasManualEntry(); });
    if (isBlank) MovedBefore.clear();
    return Replay().IsMoved[coupling] || MovedBefore.count(coupling) > 0;
  }

  // The moved machine was moved again at its other end, where a passing live value may have corrected more than the
  // move.
  bool IsBasisOfOthers(int number) const {
    for (auto move = Steps.begin(); move != Steps.end(); ++move) {
      if (!move->IsMove || move->Measurement != number) continue;
      if (std::any_of(move, Steps.end(),
                      [=](WorkStep const& later) { return later.IsMove && later.Coupling == move->Neighbour; })) {
        return true;
      }
    }
    return false;
  }

  std::string LockFeet() {
    auto& locks = Data().LockedFeet();
    if (Data().IsDetachedCardan()) {
      Data().LockNextFeet();
      return "lock the next feet";
    }
    if (!locks.CanLockFeet() || OneIn(4)) locks.Unlock();
    int const machine = Pick(Data().MachineCount());
    if (Data().CurrentFootCount(machine) == 0) return {};
    int const foot = Pick(Data().CurrentFootCount(machine));
    if (!locks.IsLocked(machine, foot)) locks.LockFoot(machine, foot);
    return "lock " + std::to_string(machine + 1) + 'F' + std::to_string(foot + 1);
  }

  std::string EnterGrowth() {
    using enum ShaftDataModel::ThermPosition;
    int const machine = Pick(Data().MachineCount());
    std::string const name = "growth of machine " + std::to_string(machine + 1);
    if (OneIn(4)) {
      Data().ClearThermalOnMachine(machine);
      Growth[machine] = {};
      return "no " + name;
    }
    Direction const d = OneIn(3) ? Direction::H : Direction::V;
    if (Feet[machine].size() < 2 || Data().HasMachineThermalCompensationAtAnyCoupling(machine, d)) return {};
    auto const [first, last] = Growth[machine][d] = {Between(-0.4, 0.4), Between(-0.4, 0.4)};
    Data().SetThermalCompensation(machine, d, First, first);
    Data().SetThermalCompensation(machine, d, Last, last);
    return name;
  }
  // One of the coupling's machines must be there, but for this coupling only.
  std::string EnterTarget(int coupling) {
    using Side = ShaftDataModel::Side;
    Side const side = OneIn(2) ? Side::S : Side::M;
    int const machine = side == Side::S ? coupling : coupling + 1;
    Direction const d = OneIn(2) ? Direction::H : Direction::V;
    if (Data().HasMachineThermalCompensationAtFeet(machine, d)) return {};
    double const offset = Between(-0.4, 0.4), angle = Between(-0.0005, 0.0005);
    Data().SetThermalCompensationCoupling(coupling, side, d, ShaftDataModel::Kind::Offset, offset);
    Data().SetThermalCompensationCoupling(coupling, side, d, ShaftDataModel::Kind::Angle, angle);
    // The angle is that of the shaft as it goes away from the coupling.
    double const slope = side == Side::S ? -angle : angle;
    Targets[{coupling, machine}][d] = Line{offset - slope * Places[coupling].C, slope};
    return "target of machine " + std::to_string(machine + 1) + " at " + std::to_string(coupling + 1);
  }
  // Where the cold machine must be.
  Line Target(int coupling, int machine, Direction d) const {
    auto const entered = Targets.find({coupling, machine});
    if (entered != Targets.end() && entered->second[d]) return *entered->second[d];
    auto const& feet = Feet[machine];
    if (feet.empty()) return {};
    auto const [first, last] = Growth[machine][d];
    return Line::Through(feet.front(), first, feet.back(), last);
  }

  std::string ChangeCoupling(int coupling) {
    Show(ShaftFSMEvent::Prepare);
    double const sc = Places[coupling].C - Places[coupling].S;
    if (Places[coupling].AB == 0) {
      MountSpacer(coupling);
    } else {
      Data().Coupling(coupling).SetCouplingType(TrainItemType::ShortFlex);
      Places[coupling].AB = 0;
    }
    // The distance of that type may be an old one, or is first typed wrong.
    if (OneIn(2)) EnterDistances(coupling, Data().Coupling(coupling).SM(), sc + 20, false);
    EnterDistances(coupling, Data().Coupling(coupling).SM(), sc, false);
    return "another coupling " + std::to_string(coupling + 1) + std::exchange(m_Done, {});
  }

  // The couplings stay where they are.
  std::string ExchangeMachine() {
    using enum TrainItemType;
    int const machine = Pick(Data().MachineCount());
    auto const type = std::array{EmptyShaft, GenericMachine, SupportBearing, GearChange}[Pick(4)];
    bool const isMiddle = machine > 0 && machine + 1 < Data().MachineCount();
    if (!Data().TrySetMachineType(machine, type) && Data().Machine(machine).MachineType() != type) return {};
    if (OneIn(2)) OneIn(2) ? Data().TryIncreaseFootCount(machine) : Data().TryDecreaseFootCount(machine);
    // All that a machine without feet needs is known.
    if (isMiddle && Data().CurrentFootCount(machine) == 0) {
      Feet[machine].clear();
    } else {
      PlaceFeet(machine);
    }
    return "machine " + std::to_string(machine + 1) + " is " + EnumName(type).toStdString();
  }

  std::string ChangeTrain() {
    GoTo(0);
    int const last = Data().MachineCount() - 1;
    if (OneIn(2)) {
      bool const areForThree = m_Units.first == DetectorTypes::OrvoFex_M;
      if (last == (areForThree ? 2 : 4)) return {};
      Data().AddMachine();
      PlaceMachine(last + 1);
      PlaceFeet(last);
      PlaceFeet(last + 1);
      return "add machine " + std::to_string(last + 2);
    }
    if (last < 2) return {};
    // The others stay where they were moved to.
    int const removed = last - 1;
    auto const measurements = Data().Instances();
    auto left = Replay().Left;
    Data().RemoveLastMachine();
    Places.pop_back();
    Ends.pop_back();
    Shafts.pop_back();
    Feet.pop_back();
    Growth.pop_back();
    RemoveSteps([=](WorkStep const& step) { return step.Coupling == removed; });
    MovedBefore.erase(removed);
    std::erase_if(Targets, [=](auto const& target) { return target.first.first == removed; });
    std::erase(Unsure, removed);
    IsBegunAfterMove.erase(removed);
    left.pop_back();
    Compare(ShaftCalcContext(Data(), CalculationObjectType::AsLeft, false), left, "without the last");
    for (int c = 0; c < std::ssize(left); ++c) {
      // Live values of one plane may have brought those of the other up to date.
      auto const result = Data().LastResult(c);
      if (result && result->AdjustmentCollection().Count() > 0)
        Steps.push_back({NumberOfLast(c), c, {left[c].H, left[c].V}, true});
    }
    for (auto const& measurement : Data().Instances()) {
      if (!measurement->HasManualEntry() || std::ranges::count(measurements, measurement) > 0) continue;
      int const c = measurement->Index();
      Steps.push_back({++LastNumber, c, {left[c].H, left[c].V}, false, true});
    }
    return "remove machine " + std::to_string(last + 1);
  }

  // The job is interrupted at any page, perhaps for another one, and goes on where the units were left.
  std::string Leave(int coupling) {
    if (Data().IsLocked()) return {};
    GoTo(coupling);
    Show(std::array{ShaftFSMEvent::Prepare, ShaftFSMEvent::Measure, ShaftFSMEvent::Result}[Pick(3)]);
    std::string const at = " at " + std::to_string(coupling + 1);
    Sessions.CompleteAutoSave();
    QString const document = Document();
    Close();
    bool const another = OneIn(2);
    if (another) {
      Sessions.StartSession(m_Type == ProgramType::Vertical ? ProgramType::Shaft : ProgramType::Vertical);
      Open();
      Data().Coupling(0).SetSM(333);
      Show(ShaftFSMEvent::Measure);
      Sessions.CompleteAutoSave();
      Close();
    }
    Load(document);
    if (Data().CurrentCouplingIndex() != coupling) m_Differences += "another coupling; ";
    auto* const page = dynamic_cast<MeasurementPageVM*>(Program->CurrentVM());
    return (another ? "another job" : "leave") + at + (page ? ", then " + MeasureOn(*page) : " and go on");
  }
  std::string Finish() {
    Show(ShaftFSMEvent::Prepare);
    if (!Program->CanFinalize()) return {};
    m_Files.push_back({NewFile([this] { Program->Lock({}); }), *this});
    if (OneIn(2)) return "finish";
    Close();
    Continue(m_Files.back().first);
    return "finish and reopen";
  }
  // An earlier measurement of another plant goes on, or the set-up is used for a new measurement.
  std::string OpenAnother() {
    Show(ShaftFSMEvent::Prepare);
    if (!m_Files.empty() && OneIn(2)) {
      auto const& [file, plant] = m_Files[Pick(static_cast<int>(m_Files.size()))];
      Close();
      static_cast<Plant&>(*this) = plant;
      Continue(file);
      return "open an earlier measurement";
    }
    QString const file = NewFile([this] { Sessions.CreateTemplate("Template", false, false, false, {}); });
    Close();
    Continue(file);
    Steps.clear();
    Unsure.clear();
    IsBegunAfterMove.clear();
    MovedBefore.clear();
    Data().SetZeroInclinometer(static_cast<float>(m_Rig.Tilt));
    return "begin with a template";
  }
  QString NewFile(std::function<void()> const& store) {
    auto const list = [this] { return ProgramFixture::Storage.GetFileList({"*", Location::Measurements}); };
    QFileInfoList const before = list();
    store();
    for (QFileInfo const& file : list()) {
      if (!before.contains(file)) return file.filePath();
    }
    throw std::runtime_error("No new file");
  }
  void Continue(QString const& path) {
    Load(path);
    Show(ShaftFSMEvent::Prepare);
  }
  void Load(QString const& path) {
    if (!Sessions.LoadSession(path).Successful()) throw std::runtime_error("Not opened: " + path.toStdString());
    Open();
    m_Rig.Connect(m_Units.first, m_Units.second);  // the other job may not accept them
  }

  Expected Replay() const {
    auto const count = Places.size();
    Lines const unknown{Unknown, Unknown};
    Expected result{std::vector(count, unknown), std::vector(count, unknown), std::vector<bool>(count)};
    for (WorkStep const& step : Steps) {
      int const c = step.Coupling, n = step.Neighbour < std::ssize(Places) ? step.Neighbour : -1;
      if (step.IsMove || step.IsAfterMove) result.IsMoved[c] = true;
      if (n >= 0) result.IsMoved[n] = true;
      for (Direction const d : Directions) {
        if (!step.Values[d]) continue;
        // What one end of a machine comes nearer, the other end goes away.
        if (n >= 0) result.Left[n][d] = result.Left[n][d] + result.Left[c][d] - *step.Values[d];
        result.Left[c][d] = *step.Values[d];
        if (!result.IsMoved[c]) result.Found[c][d] = *step.Values[d];
      }
    }
    return result;
  }

  // What the results are compared with: the cold machines.
  Line WithoutTargets(Line line, int coupling, Direction d) const {
    if (!Data().ThermalCompensationEnabled()) return line;
    return line - (Target(coupling, coupling + 1, d) - Target(coupling, coupling, d));
  }
  // The newest finished row on the measurement page, which calculates its rows by itself.
  void CompareRow(MeasurementPageVM& page) {
    Lines const left = Replay().Left[0];
    for (int i = 0; i < page.QuickTable.Results.Count(); ++i) {
      QuickResultVM const& row = *page.QuickTable.Results.At(i);
      if (!row.Instance->HasCalculatedResult()) continue;
      for (Direction const d : Directions) {
        Line const line = WithoutTargets(left[d], 0, d);
        m_Compared = QString("row ") + (d == Direction::V ? "V" : "H");
        int const first = d == Direction::V ? 0 : 2;
        if (!Data().IsDetachedCardan()) Expect(line.At(Places[0].C), row.Values.ValueAt(first), "offset", 0);
        Expect(line.Slope * 100, row.Values.ValueAt(first + 1) * 100, "angle", 0);
      }
      return;
    }
  }
  void Compare(ShaftCalcContext const& context, std::vector<Lines> const& expected, char const* name) {
    for (Direction const d : Directions) {
      m_Compared = QString(name) + (d == Direction::V ? " V" : " H");
      std::vector<Line> shafts{{}};
      for (int c = 0; c < std::ssize(expected); ++c) {
        Line const line = WithoutTargets(expected[c][d], c, d);
        auto const& actual = context.Couplings().at(c).Result->CouplingOffsetAngle();
        if (!Data().IsDetachedCardan()) Expect(line.At(Places[c].C), actual.Offset(d), "offset", c);
        Expect(line.Slope * 100, actual.Angle(d) * 100, "angle", c);
        if (Places[c].AB > 0) CompareEnds(context.Couplings()[c], line, d, c);
        shafts.push_back(shafts.back() + line);
      }
      if (Data().IsHorizontal()) CompareFeet(context, shafts, d);
    }
  }
  // The spacer runs from the left shaft at A to the right one at B.
  void CompareEnds(CalcContextCoupling const& coupling, Line line, Direction d, int index) {
    if (coupling.ResultType() != ShaftMeasurementType::AngleAngle) return;
    auto const [s, c, m, ab] = Places[index];
    double const spacer = line.At(c + ab) / ab;
    CalcResult const result = coupling.CalcResult();
    bool const isV = d == Direction::V;
    double const tolerance = std::max(0.01, 1 / ab);  // a hundredth over the spacer's length
    Expect(spacer * 100, (isV ? result.VerticalResult1 : result.HorizontalResult1) * 100, "end A of", index, tolerance);
    Expect((line.Slope - spacer) * 100, (isV ? result.VerticalResult2 : result.HorizontalResult2) * 100, "end B of",
           index, tolerance);
  }
  // Of the units and the feet. Some are calculated; what is empty is entered.
  void CompareDistances() {
    m_Compared = "distance";
    for (int m = 0; m < std::ssize(Feet); ++m) {
      std::vector<double> places = Feet[m];
      if (m > 0) places.insert(places.begin(), Ends[m].first);
      if (m + 1 < std::ssize(Feet)) places.push_back(Ends[m].second);
      for (int i = 1; i < std::ssize(places); ++i) {
        int const index = m > 0 ? i - 1 : i;
        double const expected = places[i] - places[i - 1], actual = Data().GetDistanceValue(m, index);
        std::isnan(actual) ? Data().SetDistanceValue(m, index, expected)
                           : Expect(0, actual - expected, "of machine", m, 1e-6);
      }
    }
  }
  void CompareFeet(ShaftCalcContext const& context, std::vector<Line> const& shafts, Direction d) {
    struct Foot {
      double Z, Raw, Shown;
    };
    std::vector<Foot> feet, locked, known;
    for (int m = 0; m < std::ssize(shafts); ++m) {
      for (int f = 0; f < std::ssize(Feet[m]); ++f) {
        double const shown = context.Machines().at(m).Result->Feet().at(f)->ValueReferenced(d);
        feet.push_back({Feet[m][f], shafts[m].At(Feet[m][f]), shown});
        if (Data().LockedFeet().IsLocked(m, f)) locked.push_back(feet.back());
        if (!std::isnan(feet.back().Raw)) known.push_back(feet.back());
      }
    }
    Line reference;
    if (locked.size() == 2) {
      reference = Line::Through(locked[0].Z, locked[0].Raw, locked[1].Z, locked[1].Raw);
    } else if (Data().IsTrain() && !known.empty()) {
      // A fitted line: whatever it is, it must be one for all feet.
      auto const &a = known.front(), &b = known.back();
      reference = Line::Through(a.Z, a.Raw - a.Shown, b.Z, b.Raw - b.Shown);
      if (locked.size() == 1 && !std::isnan(locked[0].Raw)) Expect(0, locked[0].Shown, "locked foot", 0);
    } else if (locked.size() == 1) {
      reference.AtZero = locked[0].Raw;
    }
    for (int i = 0; i < std::ssize(feet); ++i) {
      Expect(feet[i].Raw - reference.At(feet[i].Z), feet[i].Shown, "foot", i, 0.03);
    }
  }
  void Expect(double expected, double actual, char const* name, int index, double tolerance = 0.01) {
    tolerance = std::max(tolerance, std::abs(expected) / 100);
    if ((std::isnan(expected) && std::isnan(actual)) || std::abs(actual - expected) <= tolerance) return;
    m_Differences +=
        Format(u"{0} {1} {2} is {3:F3}, not {4:F3}; ", m_Compared, name, index + 1, actual, expected).toStdString();
  }

  std::mt19937 m_Random;
  ProgramType m_Type;
  std::pair<DetectorTypes, DetectorTypes> m_Units;
  MachineRig m_Rig{*this};
  std::vector<std::pair<QString, Plant>> m_Files;  // finished measurements, and the plant at that time
  bool m_IsDistanceWrong = false;                  // for now

  QString m_Compared;
  std::string m_Done, m_Differences;
};

class WorkingDayTest : public testing::TestWithParam<ProgramType> {};

TEST_P(WorkingDayTest, ResultsAgreeWithWhereTheShaftsAre) {
  // More by hand: ORVO_DAYS=2000 ORVO_SEED=1.
  int const days = std::max(4, qEnvironmentVariableIntValue("ORVO_DAYS"));
  int const first = qEnvironmentVariableIntValue("ORVO_SEED");
  int steps = 0;
  for (int seed = first; seed < first + days; ++seed) {
    WorkingDay day(GetParam(), static_cast<unsigned>(seed));
    std::string done, differences;
    for (int i = 0; i < 25 && differences.empty(); ++i) {
      try {
        std::string const what = day.DoSomething();
        if (what.empty()) continue;
        done += what + "; ";
        ++steps;
        differences = day.Check();
      } catch (std::exception const& exception) {
        differences = exception.what();
      }
    }
    EXPECT_EQ(differences, "") << "seed " << seed << ": " << done;
  }
  RecordProperty("steps", steps);
}

INSTANTIATE_TEST_SUITE_P(, WorkingDayTest,
                         testing::Values(ProgramType::Shaft, ProgramType::Vertical, ProgramType::Train,
                                         ProgramType::DetachedCardan),
                         [](auto const& type) { return EnumName(type.param).toStdString(); });

}  // namespace
}  // namespace Kavrel::Orvo::Shaft

#include "app/tests/ProgramWithUnits.h"
#include "programs/belt/PulvoProgram.h"
#include "programs/geometry/GeoBaseProgram.h"
#include "programs/shaft/ShaftProgram.h"
#include "programs/shaft/model/tests/ModelReadings.h"
#include "programs/straightness/StraightnessProgram.h"
#include "programs/trend/TremoraProgram.h"
#include "programs/values/ValuesProgram.h"

namespace Kavrel::Orvo {
namespace {

// After it, some pages say what to do about a unit that does not come.
constexpr double LongWait = 11;
// After it, a silent unit may have been moved.
constexpr double LongSilence = 2.1;

// What a page says while one of its units is in that state.
struct UnitMessages {
  char const* Off;
  char const* NoBeam;
  char const* Connecting = "Connecting";
  char const* Silent = "No new values";
};

template <class T>
class PageWithUnits : public ProgramWithUnits<T> {
 public:
  using ProgramWithUnits<T>::ProgramWithUnits;

  void Expect(UnitMessages const& expected) {
    std::string const ready = Message();
    for (auto& unit : this->Units) {
      SCOPED_TRACE(EnumName(unit.Type).toStdString());
      unit.Position.reset();
      EXPECT_EQ(Message(), expected.Silent);
      this->Link(unit, DetectorState::Offline);
      EXPECT_EQ(Message(), expected.Off);
      this->Run(LongWait);
      this->Link(unit, DetectorState::Connecting);
      EXPECT_EQ(Message(), expected.Connecting);
      this->Run(LongWait);
      this->Link(unit, DetectorState::Connected);
      EXPECT_EQ(Message(), expected.Connecting) << "before its first reading";
      unit.Position = NoValue;
      EXPECT_EQ(Message(), expected.NoBeam);
      unit.Position = 0;
      EXPECT_EQ(Message(), ready);
    }
  }

 private:
  std::string Message() {
    this->Read(LongSilence);
    return this->Program->CurrentVM()->property("Message").toString().toStdString();
  }
};

template <class T>
void ExpectMessages(ProgramType type, std::vector<ReadingUnit> const& units, UnitMessages const& expected,
                    void (*showPage)(T& program)) {
  SCOPED_TRACE(EnumName(type).toStdString() + ' ' + typeid(T).name());
  PageWithUnits<T>(type, units, showPage).Expect(expected);
}

TEST(UnitMessages, AUnitThatConnectsOrIsSilentReadsTheSameInAllPrograms) {
  using enum ProgramType;
  std::vector<ReadingUnit> const m{{0, UnitType::M}}, both{{0, UnitType::M}, {1, UnitType::S}};
  constexpr char const* NoBeam = "The laser beam does not reach the detector";
  constexpr char const* NoUnits = "Connect the units S and M";

  // Values can have many units, and names those that it waits for. It takes values without a beam too.
  ExpectMessages<Values::ValuesProgram>(Values, {{0, UnitType::S}},
                                        {"Waiting for unit A", "", "Waiting for unit A", "Waiting for unit A"},
                                        [](auto& program) { program.Fsm.Fire(Values::ValuesFSMEvent::Measure); });
  ExpectMessages<Pulvo::PulvoProgram>(Pulvo, {{0, UnitType::Pulvo}},
                                      {"Connect the belt unit", "The laser beam is missing"},
                                      [](auto& program) { program.FSM.Fire(Pulvo::PulvoFSMEvent::Measure); });
  ExpectMessages<Tremora::TremoraProgram>(Tremora, both, {NoUnits, NoBeam}, [](auto& program) {
    program.DataModel.SetSM(200);
    program.DataModel.SetSC(100);
    program.Fsm.Fire(Tremora::TremoraFSMEvent::Measure);
  });

  auto const measureGeometry = [](GeoBase::GeoBaseProgram& program) {
    program.Fsm.Fire(GeoBase::GeoBaseFSMEvent::Measure);
  };
  ExpectMessages<GeoBase::GeoBaseProgram>(BasicFlatness, m, {"Connect the detector (OrvoHol M, OrvoNim)", NoBeam},
                                          measureGeometry);
  ExpectMessages<GeoBase::GeoBaseProgram>(Twist, m, {NoUnits, NoBeam}, measureGeometry);

  auto const measureLine = [](Straightness::StraightnessProgram& program) {
    program.DataModel.CreateMultiplePoints(2);
    program.Fsm.Fire(Straightness::StraightnessFSMEvent::Measure);
  };
  for (ProgramType const type : {Straightness, BoreCenter}) {
    ExpectMessages<Straightness::StraightnessProgram>(type, {{1, UnitType::M}}, {"Connect the detector", NoBeam},
                                                      measureLine);
    // All its values come from one detector.
    ExpectMessages<Straightness::StraightnessProgram>(
        type, {{1, UnitType::M}}, {"Connect OrvoHol M 104212. Other detector? Clear all", NoBeam}, [](auto& program) {
          program.DataModel.CreateMultiplePoints(2);
          program.DataModel.SetDevice(program.MeasurementLogic.MeasurementFSM.Selected(Straightness::DetectorSlotName));
          program.DataModel.MeasurePoint(program.DataModel.CurrentData().front().Id, 0, 0, 0);
          program.Fsm.Fire(Straightness::StraightnessFSMEvent::Measure);
        });
  }

  constexpr char const* NoShaftBeam = "A laser beam does not reach its unit";
  ExpectMessages<Shaft::ShaftProgram>(Shaft, both, {NoUnits, NoShaftBeam},
                                      [](auto& program) { program.SendEvent(Shaft::ShaftFSMEvent::Measure); });
  ExpectMessages<Shaft::ShaftProgram>(Shaft, both, {"Connect both units", NoShaftBeam}, [](auto& program) {
    ModelMachine const machine;
    Shaft::EnterDistancesOf(machine, program.DataModel);
    Shaft::TakeMeasurementOf(machine, program.DataModel);
    program.SendEvent(Shaft::ShaftFSMEvent::Adjust);
  });
}

}  // namespace
}  // namespace Kavrel::Orvo

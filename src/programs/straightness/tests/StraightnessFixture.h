#pragma once

#include "devices/services/detectors/PsdDetectorModel.h"
#include "gui/dialogs/popups/Dialog.h"
#include "programs/framework/tests/ProgramFixture.h"
#include "programs/straightness/StraightnessProgram.h"
#include "programs/straightness/measure/BaseMeasurementPageVM.h"

namespace Kavrel::Orvo::Straightness {

// The program without a window, with a detector whose values the test sends.
class StraightnessFixture : public RunningProgram<StraightnessProgram> {
 protected:
  using State = StraightnessMeasurementState;
  static constexpr int DetectorSerial = 70001, LaserSerial = 70002;

  explicit StraightnessFixture(ProgramType type = ProgramType::Straightness) : RunningProgram(type) {}

  StraightnessDataModel& Data() { return Program->DataModel; }
  StraightnessMeasurementLogic& Logic() { return Program->MeasurementLogic; }
  State CurrentState() { return Logic().MeasurementFSM.CurrentState(); }
  QUuid Id(int index) { return Data().CurrentData().at(index).Id; }
  template <class T = BaseMeasurementPageVM>
  T& Page() {
    return dynamic_cast<T&>(*Program->CurrentVM());
  }

  void AddPoints(std::vector<double> const& distances) {
    for (double const distance : distances) {
      Data().CreatePoint();
      Data().SetDistanceForPoint(Data().CurrentData().back().Id, distance);
    }
  }
  std::vector<double> Results(double StraightnessResultPoint::*value = &StraightnessResultPoint::V) {
    std::vector<double> values;
    for (auto const& point : Logic().CurrentData().Points) values.push_back(point.*value);
    return values;
  }

  // As if they had been taken so many days earlier.
  void AgeValues(int days) {
    for (auto& point : Sessions.CurrentSession()->GetPart<StraightnessPart>()->Points)
      for (auto& value : point.Values) value.Timestamp = value.Timestamp.addDays(-days);
  }

  void StartMeasuring() {
    Select(UnitType::M, LaserType::PointDualAxis, DetectorSerial, 1);
    Program->Fsm.Fire(StraightnessFSMEvent::Measure);
    Send(0);
  }
  // One sample of a detector that is `high` above the beam: it sees the spot below its middle.
  void Send(double high, double angle = 0, double side = 0) {
    ReadR reply(0, 0);
    reply.Target = DetectorSerial;
    reply.Values = {{Property::Psd0X, -side}, {Property::Psd0Y, -high}, {Property::IncXY, angle}};
    Manager.HandleReadR(reply);
  }
  // Runs frames while the detector goes on sending.
  void Wait(double seconds, double high) {
    for (double const end = Time.Seconds() + seconds; Time.Seconds() < end; Run(0.1)) Send(high);
    Send(high);
  }
  void Finish(double high, double angle = 0) {
    for (int i = 0; i < 1000 && Logic().MeasurementFSM.IsAcquiring(); ++i) Send(high, angle);
  }
  void Take(double high, double angle = 0) {
    Run(0.5);  // two taps at once are a double tap
    Send(high, angle);
    Page().TakeValueCommand()->Execute();
    Finish(high, angle);
  }
  QString Question() { return dynamic_cast<Dialog&>(*Over.Popups.List().back()->Content()).Message(); }
  void Answer(QString const& button) {
    ASSERT_FALSE(Over.Popups.List().empty());
    for (auto const& one : dynamic_cast<Dialog&>(*Over.Popups.List().back()->Content()).Buttons) {
      if (one->Name == button) return one->Action->Execute();
    }
  }
};

}  // namespace Kavrel::Orvo::Straightness

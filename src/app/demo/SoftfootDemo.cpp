#include "app/demo/SoftfootDemo.h"

#include "programs/shaft/softfoot/SoftfootProgram.h"

namespace Kavrel::Orvo {

ModelMachine SoftfootDemo::Step(Shaft::SoftfootProgram const& program, ModelMachine shafts, double seconds) {
  constexpr double LoosenAt = 1.5, TightenAt = 6, MoveTime = 0.6, ReactionTime = 2;
  Shaft::SoftfootDataModel const& model = program.DataModel;
  SimpleSoftfootModel const& geometry = model.MeasurementObject();
  bool const isRecording = model.CurrentMode() == Shaft::SoftfootMode::MeasurementOngoing;
  bool const isSameFoot = std::exchange(m_Foot, model.CurrentFoot()) == model.CurrentFoot();
  m_Seconds = isRecording && isSameFoot ? m_Seconds + seconds : 0;
  // The automatic sequence must see the foot at rest first. That takes a number of readings, not a time.
  auto const& page = program.SoftfootMeasurementVM;
  bool const isTold = !page.UseAutomagic() || page.Step() == Shaft::SoftfootMeasurementPageVM::MeasurementStep::Tighten;
  m_MayTighten = m_Seconds > 0 && (m_MayTighten || isTold);
  if (!m_MayTighten) m_Seconds = std::min(m_Seconds, TightenAt - ReactionTime);

  if (geometry.CouplingDistances.DistanceSM > 0) shafts.SM = geometry.CouplingDistances.DistanceSM;
  if (model.HasSelectedFoot()) {
    Shaft::FootModel const foot(m_Foot);
    bool const isS = foot.Machine == SoftfootMachine::Left;
    auto const done = [this](double start) { return std::clamp((m_Seconds - start) / MoveTime, 0.0, 1.0); };
    // The detectors see a rise of the S machine as a fall of the M machine's shaft line.
    double const lift = (isS ? -1 : 1) * Lifts[foot.Number - 1] * (done(LoosenAt) - done(TightenAt));
    SimpleShaftMachine const& feet = isS ? geometry.Smachine : geometry.Mmachine;
    shafts.MF1 = feet.GlobalDistance(0, geometry.CouplingDistances) - shafts.SM;
    shafts.F1F2 = std::abs(feet.Feet[1] - feet.Feet[0]);
    bool const isFront = foot.End == SoftFootEnd::Front;
    if (shafts.F1F2 > 0) {
      shafts.MoveFeet(shafts.V, isFront ? lift : 0, isFront ? 0 : lift);
    } else {
      shafts.V.Offset += lift;
    }
  }
  return shafts;
}

}  // namespace Kavrel::Orvo

#include "app/demo/TrendDemo.h"

#include "programs/trend/TremoraProgram.h"

namespace Kavrel::Orvo {

void TrendDemo::OnFrame(double elapsed) {
  // Time constants: of the growth in records, so that every interval shows the curve soon; of the return in seconds.
  constexpr double GrowthRecords = 12, ReturnTime = 0.3;
  auto const* const program = qobject_cast<Tremora::TremoraProgram*>(m_Programs.Running());
  if (!program) {
    m_Warmth = 0;
    return m_Machine.reset();
  }
  if (!m_Machine) m_Machine.emplace(m_Settings, 0);

  Tremora::TremoraDataModel const& model = program->DataModel;
  double const target = !model.AutoRecord()                                              ? 0
                        : model.MachineCondition() == MachineCondition::RunningToOffline ? -1
                                                                                         : 1;
  double const timeConstant = model.AutoRecord() ? GrowthRecords * model.UsedInterval() : ReturnTime;
  if (!m_Settings.Hold) m_Warmth = std::lerp(target, m_Warmth, std::exp(-elapsed / timeConstant));

  ModelMachine shafts{.V = {0.03 + m_Warmth * GrowthV.Offset, m_Warmth * GrowthV.Angle},
                      .H = {-0.02 + m_Warmth * GrowthH.Offset, m_Warmth * GrowthH.Angle}};
  if (model.SM() > 0) shafts.SM = model.SM();
  if (!std::isnan(model.SC())) shafts.SC = model.SC();
  m_Machine->Show(shafts);
}

}  // namespace Kavrel::Orvo

#include "programs/shaft/measure/QuickResultVM.h"

#include "foundation/texts/Lexicon.h"
#include "platform/CompositeFormat.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/shaft/ShaftProgramContext.h"
#include "programs/shaft/model/CalcObjectSync.h"
#include "programs/shaft/model/MethodFacts.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftMeasurementModel.h"
#include "programs/shaft/model/quality/ShaftQualityModel.h"
#include "programs/shaft/result/FullResultTableItemVM.h"

namespace Kavrel::Orvo::Shaft {

static ShaftMeasurementResult QuickResultOf(ShaftDataModel const& model, ShaftMeasurementInstance const& instance,
                                            bool isAdjusted) {
  auto const& coupling = model.Coupling(instance.Index());
  if (instance.Method() == MeasurementMethod::Manual) {
    return ShaftMeasurementResult(
        GetManualEntryResult(coupling, instance, model.GetTotalThermalCompensation(instance.Index())));
  }
  SimpleShaftCalcObject calc(isAdjusted);
  SyncDataModel(calc, model, instance.Index());
  SyncOffsetAngle(calc, instance);
  return ShaftMeasurementResult(
      GetCalcResult(calc, coupling, model.ShowGap() && coupling.Diameter() > 0),
      model.SetupIsMirrored() && coupling.MountedResultType() == ShaftMeasurementType::AngleAngle);
}

QuickResultVM::QuickResultVM(ShaftProgramContext const& context, std::shared_ptr<ShaftMeasurementInstance> instance,
                             int index, bool isAdjusted)
    : Instance(std::move(instance)), Index(index), IsAdjusted(isAdjusted), m_Context(context) {
  Refresh();
}

void QuickResultVM::Refresh() {
  auto const& model = m_Context.DataModel;
  Values = ToResultValues(QuickResultOf(model, *Instance, IsAdjusted),
                          model.Coupling(Instance->Index()).Tolerances().CurrentTable().get());
  Q_EMIT ValuesChanged();

  // The result after a live adjustment is not that of the method.
  SetQualityAvailable(!IsAdjusted && FactsOf(Instance->Method()).HasDetails);
  SetPoints(static_cast<int>(Instance->ActiveValuesCollection().size()));
  UpdateQualityText();
  // A coupling that is judged by its angles alone has no offsets.
  SetQualityIsEnabled(Points() > 2 && !std::isnan(Instance->Quality().TotalQuality()) &&
                      !std::isnan(Values.ValueAt(1) + Values.ValueAt(3)) &&
                      m_Context.MeasurementModel.InstanceHandler.MeasurementStatus() != MeasurementState::Registering);
}

void QuickResultVM::UpdateQualityText() {
  m_RatedPoints = Points();
  double const quality = Points() > 2 ? Instance->Quality().TotalQuality() : NAN;
  SetQualityText(Format(m_Context.Services.Lexicon["MeasurementPage_QuickTable_Quality"],
                        std::isnan(quality) ? QString("---") : Format(u"{0:F0}", quality)));
}

void QuickResultVM::AddListeners() {
  m_ValuesChanged = Instance->ValuesCollection().CollectionChanged.Subscribe([this](bool) {
    SetPoints(static_cast<int>(Instance->ActiveValuesCollection().size()));
    // Rating takes time for each value. Done after every change by 5 %, it costs a reading the same in any sweep.
    // There are fewer values when those before the shafts turned are left out.
    if (20 * std::abs(Points() - m_RatedPoints) > m_RatedPoints) UpdateQualityText();
  });
}

}  // namespace Kavrel::Orvo::Shaft

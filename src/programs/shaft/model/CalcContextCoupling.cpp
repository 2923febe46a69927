#include "programs/shaft/model/ShaftCalcContext.h"

#include "programs/shaft/model/ShaftDataModel.h"

namespace Kavrel::Orvo::Shaft {

CalcContextCoupling::CalcContextCoupling(ShaftDataModel const& model, int index, TrainCoupling* result)
    : Result(result),
      Meta(model.Couplings().at(index)),
      ThermalCompensationEnabled(model.ThermalCompensationEnabled()),
      HasThermalCompensation(model.HasThermalCompensation(index)),
      m_Model(&model),
      m_Instance(model.LastResult(index)) {}

CalcResult CalcContextCoupling::CalcResult() const {
  OffsetAngleOperations const missing(NAN);
  IOffsetAngle const& values = Result ? Result->CouplingOffsetAngle() : missing;
  if (InstanceMethod() == MeasurementMethod::Manual) return GetManualEntryResult(values, *Meta);
  return GetCalcResult(values, *Meta, m_Model->ShowGap());
}

bool CalcContextCoupling::HasMeasurement() const {
  auto const result = CalcResult();
  return !std::isnan(result.HorizontalResult1) && !std::isnan(result.HorizontalResult2) &&
         !std::isnan(result.VerticalResult1) && !std::isnan(result.VerticalResult2);
}

std::optional<MeasurementMethod> CalcContextCoupling::InstanceMethod() const {
  return m_Instance ? std::optional(m_Instance->Method()) : std::nullopt;
}

ShaftMeasurementType CalcContextCoupling::ResultType() const {
  return InstanceMethod() == MeasurementMethod::Manual ? ShaftMeasurementType::OffsetAngle : Meta->MountedResultType();
}

bool CalcContextCoupling::ShowGap() const { return m_Model->ShowGap() && Meta->Diameter() > 0; }

}  // namespace Kavrel::Orvo::Shaft

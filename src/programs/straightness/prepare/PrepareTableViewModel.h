#pragma once

#include "programs/straightness/common/PointTableVM.h"

namespace Kavrel::Orvo::Straightness {

// The distances of the points, and the names of bores.
class PrepareTableViewModel : public PointTableVM {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("View models come from C++")

 public:
  using PointTableVM::PointTableVM;

  Q_INVOKABLE void SetName(int position, QString const& name) {
    if (Rows.At(position)) m_Context.DataModel.SetNameForPoint(Rows.At(position)->Id, name);
  }

 private:
  // All points, also those that a reference mode leaves out of its result: here they must stay within reach.
  std::vector<StraightnessResultPoint> Points() const override {
    std::vector<StraightnessResultPoint> points;
    for (StraightnessMeasurementPoint const& point : m_Context.DataModel.CurrentData()) {
      points.push_back({point.Distance, NAN, NAN, false, point.Id, point.Name});
    }
    SortByDistance(points);
    return points;
  }
  // Takes any distance, so that two points can change places. The table marks the invalid ones.
  void SubmitDistance(QUuid const& id, double distance) override {
    m_Context.DataModel.SetDistanceForPoint(id, distance);
  }
};

}  // namespace Kavrel::Orvo::Straightness

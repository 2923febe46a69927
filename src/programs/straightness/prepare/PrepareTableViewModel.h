#pragma once

#include "programs/straightness/common/PointTableVM.h"

namespace Kavrel::Orvo::Straightness {

// The distances of the points, and the names of bores.
class PrepareTableViewModel : public PointTableVM {
  Q_OBJECT
  FOR_VIEWS

 public:
  using PointTableVM::PointTableVM;

  Q_INVOKABLE void SetName(int position, QString const& name) {
    if (Rows.At(position)) m_Context.DataModel.SetNameForPoint(Rows.At(position)->Id, name);
  }

 private:
  // Takes any distance, so that two points can change places. The table marks the invalid ones.
  void SubmitDistance(QUuid const& id, double distance) override {
    m_Context.DataModel.SetDistanceForPoint(id, distance);
  }
};

}  // namespace Kavrel::Orvo::Straightness

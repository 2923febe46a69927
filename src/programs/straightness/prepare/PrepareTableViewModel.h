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
};

}  // namespace Kavrel::Orvo::Straightness

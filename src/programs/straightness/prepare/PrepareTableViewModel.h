#pragma once

#include "programs/straightness/common/PointTableVM.h"

namespace Kavrel::Orvo::Straightness {

// The distances of the points, and the names of bores.
class PrepareTableViewModel : public PointTableVM {
  Q_OBJECT
  FOR_VIEWS

 public:
  using PointTableVM::PointTableVM;

  // Where the bore of that row is once the typed distance is stored, which sorts the rows.
  Q_INVOKABLE int StoreAndFind(int position) {
    QUuid const id = Rows.At(position)->Id;
    CloseAndSubmit();
    return PositionOf(id, position);
  }
  Q_INVOKABLE void SetName(int position, QString const& name) {
    if (Rows.At(position)) m_Context.DataModel.SetNameForPoint(Rows.At(position)->Id, name);
  }
};

}  // namespace Kavrel::Orvo::Straightness

#pragma once

#include "programs/straightness/common/PointTableVM.h"

namespace Kavrel::Orvo::Straightness {

// The current result, on the measuring and the result page.
class ResultTableVM : public PointTableVM {
  Q_OBJECT
  FOR_VIEWS
  // With the position of a row, counted from 1.
  COMMAND(SetRefPointCommand, [this](QVariant const& position) { ToggleReference(Rows.At(position.toInt() - 1)); })

 public:
  using PointTableVM::PointTableVM;

 private:
  void ToggleReference(ResultTableRow const* row) {
    if (!row) return;
    if (!row->IsReference) {
      m_Context.Logic.TrySetRefPoint(row->Id);
      return;
    }
    // Of points at the same distance, the result has only the last one, and the reference may be another.
    double const distance = row->Distance;
    for (QUuid const& id : std::vector(m_Context.DataModel.RefPoints())) {
      if (IsSameValue(m_Context.DataModel.Find(id)->Distance, distance)) m_Context.Logic.TryUnsetRefPoint(id);
    }
  }
};

}  // namespace Kavrel::Orvo::Straightness

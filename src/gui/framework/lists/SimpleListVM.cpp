#include "gui/framework/lists/SimpleListVM.h"

namespace Kavrel::Orvo {

void SimpleListVMBase::Follow(PointVMBase& row) {
  connect(&row, &PointVMBase::IsSelectedChanged, this, [this, &row] {
    if (!row.IsSelected()) return;
    for (int i = 0; i < GetPointsCollection()->Count(); ++i) {
      auto* const other = static_cast<PointVMBase*>(GetPointsCollection()->At(i));
      if (other != &row) other->SetIsSelected(false);
    }
  });
}

void SimpleListVMBase::Erase(PointVMBase* row) {
  if (!row) return;
  m_ConfirmErase([this, row = QPointer(row)] {
    if (row) DeletePoint(row->PointNum() - 1);
  });
}

}  // namespace Kavrel::Orvo

#include "programs/geometry/pages/ResultTableVM.h"

namespace Kavrel::Orvo::GeoBase {

void ResultTableVM::PopulateResultTable() {
  auto const& points = m_Model.Entity.Points();
  if (ResultPoints.Count() != std::ssize(points)) {
    std::vector<std::unique_ptr<ResultPointVM>> rows(points.size());
    std::ranges::generate(rows, [] { return std::make_unique<ResultPointVM>(); });
    ResultPoints.Reset(std::move(rows));
  }
  for (int i = 0; i < ResultPoints.Count(); ++i) {
    ResultPointVM& row = *ResultPoints.At(i);
    row.SetMeasurementPoint(points[i]->Label);
    row.SetValue(points[i]->Value());
    row.SetIsReference(m_Reference.IsReferencePoint(points[i]));
  }
  PickUp(-1);
}

void ResultTableVM::OnResultPointClicked(int index) {
  ResultPointVM const* const row = ResultPoints.At(index);
  if (!row || m_Model.IsLocked() || !CanSetCustomRef() || !row->PossibleAsRefPoint()) return;
  if (row->IsReference()) {
    PickUp(index == m_PickedUp ? -1 : index);
  } else if (IsPickedUp()) {
    m_Reference.TrySetReferencePoints(ReferenceMovedTo(index));
    PopulateResultTable();
  }
  OnReferencePointClicked();
}

void ResultTableVM::PickUp(int index) {
  m_PickedUp = index;
  for (int i = 0; i < ResultPoints.Count(); ++i) {
    ResultPointVM& row = *ResultPoints.At(i);
    row.SetIsPickedUp(i == index);
    row.SetPossibleAsRefPoint(!IsPickedUp() || row.IsReference() ||
                              m_Reference.CanFormReferencePlane(ReferenceMovedTo(i)));
  }
}

// The two reference points that stay and the given one, in table order.
GeoBaseDataModel::ReferencePoints ResultTableVM::ReferenceMovedTo(int index) const {
  GeoBaseDataModel::ReferencePoints points;
  for (int i = 0, found = 0; i < ResultPoints.Count(); ++i) {
    if (i == index || (i != m_PickedUp && ResultPoints.At(i)->IsReference()))
      points.at(found++) = m_Model.Entity.Points()[i];
  }
  return points;
}

}  // namespace Kavrel::Orvo::GeoBase

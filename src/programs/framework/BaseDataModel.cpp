#include "programs/framework/BaseDataModel.h"

#include "persistence/session/SessionManager.h"

namespace Kavrel::Orvo {

bool BaseDataModel::IsLocked() const { return m_Sessions.IsLocked(); }

QString const& BaseDataModel::StoredPoint() const { return m_Sessions.CurrentSession()->Measurement.ActivePoint; }

void BaseDataModel::StorePoint(QString const& point) {
  if (IsLocked() || point == StoredPoint()) return;
  m_Sessions.CurrentSession()->Measurement.ActivePoint = point;
  m_Sessions.AutoSave(0);
}

void BaseDataModel::OnDataModelChanged(double saveDelay) {
  m_Sessions.AutoSave(saveDelay);
  DataModelChanged();
}

}  // namespace Kavrel::Orvo

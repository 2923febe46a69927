#include "programs/framework/BaseDataModel.h"

#include "persistence/session/SessionManager.h"

namespace Kavrel::Orvo {

bool BaseDataModel::IsLocked() const { return m_Sessions.IsLocked(); }

void BaseDataModel::OnDataModelChanged(double saveDelay) {
  m_Sessions.AutoSave(saveDelay);
  DataModelChanged();
}

}  // namespace Kavrel::Orvo

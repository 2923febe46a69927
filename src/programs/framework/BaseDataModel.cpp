#include "programs/framework/BaseDataModel.h"

#include "persistence/session/SessionManager.h"

namespace Kavrel::Orvo {

bool BaseDataModel::IsLocked() const { return m_Sessions.IsLocked(); }

}  // namespace Kavrel::Orvo

#include "programs/straightness/common/ReferenceModesViewModel.h"

#include "persistence/session/SessionManager.h"

namespace Kavrel::Orvo::Straightness {

ReferenceModesViewModel::ReferenceModesViewModel(StraightnessContext const& context)
    : m_Logic(context.Logic),
      m_DataUpdated(m_Logic.DataUpdated.Subscribe([this] { Q_EMIT Changed(); })),
      m_LockedChanged(context.Services.Sessions.SubscribePropertyChanged("IsLocked", [this] { Q_EMIT Changed(); })) {}

int ReferenceModesViewModel::SelectedIndex() const {
  return static_cast<int>(std::ranges::find(ReferenceModes, m_Logic.RefMode(), &ReferenceMode::Mode) -
                          ReferenceModes.begin());
}

}  // namespace Kavrel::Orvo::Straightness

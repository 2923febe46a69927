#include "programs/shaft/prepare/LockFeetViewVM.h"

#include "foundation/types/Prefix.h"
#include "persistence/session/SessionManager.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftDistanceValidator.h"

namespace Kavrel::Orvo::Shaft {

QString FootLockStateVM::Key() const { return Prefix::IndexToPrefix(Machine) + '-' + Name(); }
bool FootLockStateVM::IsLocked() const { return m_Model.LockedFeet().IsLocked(Machine, Index); }
bool FootLockStateVM::HasSimValue() const { return m_Model.LockedFeet().HasSimulationValue(Machine, Index); }

bool FootLockStateVM::CanToggle() const {
  return !m_Model.IsLocked() && (IsLocked() || m_Model.LockedFeet().CanLockFeet());
}

void FootLockStateVM::SetIsLocked(bool value) {
  if (value == IsLocked() || !CanToggle()) return;
  value ? m_Model.LockedFeet().LockFoot(Machine, Index) : m_Model.LockedFeet().UnlockFoot(Machine, Index);
}

LockFeetViewVM::LockFeetViewVM(ShaftProgramContext const& context, ShaftSuperState previousState)
    : SetupPageVM(context), m_PreviousState(previousState) {
  bool const isMirrored = m_Model.SetupIsMirrored();
  for (int const machine : {0, 1}) {
    auto& feet = (machine == 0) != isMirrored ? SMachineFeet : MMachineFeet;
    for (int index = 0; index < m_Model.CurrentFootCount(machine); ++index) {
      feet.Insert(isMirrored ? 0 : index, std::make_unique<FootLockStateVM>(m_Model, machine, index));
    }
  }
}

void LockFeetViewVM::OnEnter() {
  SetupPageVM::OnEnter();
  WhileShown(m_Model.LockedFeet(), "Count", [this] { Update(); });
  WhileShown(m_Context.Services.Sessions, &SessionManager::IsLockedChanged, [this] { Update(); });
  Update();
}

void LockFeetViewVM::Update() {
  Lexicon const& texts = m_Context.Services.Lexicon;
  for (auto const* const feet : {&SMachineFeet, &MMachineFeet}) {
    for (auto const& foot : *feet) Q_EMIT foot->Updated();
  }
  int const count = m_Model.LockedFeet().Count();
  SetStateIsValid(count == 0 || count == 2);
  SetMessage(m_Model.IsLocked() ? "" : texts[count < 2 ? "Shaft_LockFeet_LockInfo" : "Shaft_LockFeet_UnlockInfo"]);

  // Two locked feet need all distances, those of machine 0 too.
  bool const needsDistances = count == 2 && !ShaftDistanceValidator::AllDistancesEntered(m_Model, true);
  ShaftSuperState const target = needsDistances ? ShaftSuperState::Prepare : m_PreviousState;
  bool const toAdjust = target == ShaftSuperState::Adjust, toResult = target == ShaftSuperState::Result;
  m_BackEvent = toAdjust || toResult ? ShaftFSMEvent::Back : ShaftFSMEvent::Prepare;
  SetBackIcon(toAdjust ? "Legacy.Icon.Shim" : toResult ? "Legacy.Icon.Result" : "Legacy.Icon.Prepare");
  SetBackText(texts[toAdjust ? "AdjustPage_Title" : toResult ? "ResultPage_Title" : "PreparePage_Title"]);
}

}  // namespace Kavrel::Orvo::Shaft

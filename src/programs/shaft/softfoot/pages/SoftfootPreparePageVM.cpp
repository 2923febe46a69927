#include "programs/shaft/softfoot/pages/SoftfootPreparePageVM.h"

#include "gui/dialogs/Dialogs.h"
#include "persistence/document/HorizontalShaftPart.h"
#include "programs/shaft/softfoot/SoftfootProgram.h"

namespace Kavrel::Orvo::Shaft {

SoftfootPreparePageVM::SoftfootPreparePageVM(SoftfootProgram& owner)
    : SoftfootPageVM(owner), m_DetectorVM(owner.Services.DeviceManager, owner.Services.Dialogs.Popups) {}

void SoftfootPreparePageVM::OnEnter() {
  SoftfootPageVM::OnEnter();
  m_DetectorVM.Setup();
}

void SoftfootPreparePageVM::OnExit() {
  m_DetectorVM.TearDown();
  SoftfootPageVM::OnExit();
}

bool SoftfootPreparePageVM::IsMirrored() const { return Owner.DataModel.IsMirrored(); }

char const* SoftfootPreparePageVM::MessageKey() const {
  if (!CanTakeValue()) return "MeasurementPage_Message_ConnectDetectors";
  return AreUnitsUpright() ? "SoftfootPreparePage_Message_RoghlyAdjust" : "Softfoot_Message_Turned";
}

QString SoftfootPreparePageVM::NameOf(SoftfootMachine machine) const {
  HorizontalShaftMachine const& stored = Owner.DataModel.StoredMachine(machine);
  return stored.Name.isEmpty() ? ShaftSetupDatabase::TypeName(stored.TypeIdentifier, Owner.Services.Lexicon)
                               : stored.Name;
}

}  // namespace Kavrel::Orvo::Shaft

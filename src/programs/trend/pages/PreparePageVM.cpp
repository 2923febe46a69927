#include "programs/trend/pages/PreparePageVM.h"

#include "foundation/texts/Lexicon.h"
#include "gui/dialogs/Dialogs.h"
#include "gui/framework/elements/VisualTree.h"
#include "persistence/session/SessionManager.h"
#include "platform/EnumName.h"
#include "programs/trend/TremoraScene.h"
#include "programs/trend/pages/NoteDialogs.h"

namespace Kavrel::Orvo::Tremora {

PreparePageVM::PreparePageVM(ApplicationServices const& services, TremoraDataModel& dataModel,
                             TremoraMeasurementModel& model, TremoraFSM& fsm)
    : m_Services(services),
      m_DataModel(dataModel),
      m_Model(model),
      m_Fsm(fsm),
      m_DetectorVM(services.DeviceManager, services.Dialogs.Popups, &dataModel),
      m_Scene(services.Frames) {
  m_DetectorVM.LaserTargetM()->SetTargetAlignment(Qt::AlignLeft);
  m_Scene.Show(PrepareScene(), true);
  AddDistanceField("S-M", "SM", "PreparePage_Distance_SM", false);
  AddDistanceField("S-C", "SC", "PreparePage_Distance_SC", true);
}

void PreparePageVM::AddDistanceField(QString const& key, char const* property, char const* description,
                                     bool isNegatable) {
  auto field = std::make_unique<InputFieldVM>();
  field->SetKey(key);
  field->SetLargeInfoText(key);
  field->SetDescription(m_Services.Lexicon[description]);
  field->SetPath("root/input/" + key);
  field->SetFocusGroup(InputFlow);
  field->SetPriority(DetectorDistances.Count() + 1);
  field->SetIsRequired(true);
  field->SetClassification(Classification::Medium);
  field->SetNegatable(isNegatable);
  field->BindField(m_DataModel, property);
  DetectorDistances.Add(std::move(field));
}

void PreparePageVM::OnEnter() {
  m_DetectorVM.Setup();
  WhileShown(m_Model.DetectorsChanged, [this] { Update(); });
  WhileShown(m_Services.Sessions, &SessionManager::IsLockedChanged, [this] { Update(); });
  for (char const* const distance : {"SM", "SC"}) WhileShown(m_DataModel, distance, [this] { Update(); });
  WhileShown(m_Services.Frame.Focus.FocusChanged, [this](auto const& change) { OnFocusChanged(change.NewFocus); });
  WhileShown(m_Services.Frame.Root.RightSideVM().OnClose, [this] {
    if (m_Model.SMHasFocus) m_DataModel.ProposeSC();
  });
  Update();
}

void PreparePageVM::OnExit() {
  ViewModelBase::OnExit();
  m_Services.Dialogs.Popups.Close<AddTemperatureDialogVM>();
  m_Services.Dialogs.Popups.Close<MachineConditionDialogVM>();
  m_DetectorVM.TearDown();
  m_Model.SMHasFocus = m_Model.SCHasFocus = false;
  m_FindResponder = nullptr;
}

void PreparePageVM::SetFindResponder(Find find) {
  m_FindResponder = std::move(find);
  UpdateResponder();
}

// The keypad offers Next until both distances are entered.
void PreparePageVM::UpdateResponder() {
  if (!m_FindResponder) return;
  QObject* const responder = m_FindResponder(m_Model.AllDistancesEntered() ? "CloseNumericKeyboardResponder"
                                                                           : "NextAndCloseNumericKeyboardResponder");
  for (auto const& field : DetectorDistances) field->SetResponder(responder);
}

void PreparePageVM::OnFocusChanged(QQuickItem const* element) {
  auto const* const focused = VisualTree::DataContext<InputFieldVM>(element);
  for (auto const& field : DetectorDistances) field->SetShowLargeInfoText(field.get() != focused);
  bool const isLeavingSM = m_Model.SMHasFocus && focused != DetectorDistances.At(0);
  if (isLeavingSM && m_DataModel.SM() == 0) m_DataModel.SetSM(NAN);  // no distance: the field stays to be filled in
  m_Model.SMHasFocus = focused == DetectorDistances.At(0);
  m_Model.SCHasFocus = focused == DetectorDistances.At(1);
  if (m_Model.SCHasFocus) m_DataModel.ProposeSC();
  UpdateResponder();
  Update();
}

void PreparePageVM::EnterDistances() { InputField::FocusEmpty(m_Services.Frame.Focus, InputFlow); }

void PreparePageVM::Update() {
  bool const isLocked = m_DataModel.IsLocked();
  char const* const key = isLocked || m_MessageIsHidden ? nullptr : MessageKey();
  SetMessage(key ? m_Services.Lexicon[key] : QString());
  SetNeedsDetectors(!isLocked && !m_Model.CanStartTakeValues() && m_DataModel.XAxisMax() == 0);
  SetNeedsDistances(!isLocked && !m_Model.AllDistancesEntered() && m_DataModel.XAxisMax() == 0);
  m_DetectorVM.SetCanOpenDetectorList(!isLocked);
  RefreshCommands();
  MachineCondition const condition = m_DataModel.MachineCondition();
  bool const isKnown = condition != MachineCondition::NotSpecified;
  SetConditionText(m_Services.Lexicon["Tremora_MachineCondition" + (isKnown ? '_' + EnumName(condition) : QString())]);
}

char const* PreparePageVM::MessageKey() const {
  switch (m_Model.MeasurementState()) {
    using enum TremoraMeasurementState;
    case EnterDistancesOrConnectDetectors:
      return "Tremora_PreparePage_EnterDistancesOrConnectDetectors";
    case EnterSM:
      return "Tremora_PreparePage_EnterSM";
    case EnterSC:
      return "Tremora_PreparePage_EnterSC";
    case ConnectDetectors:
      if (m_DataModel.XAxisMax() > 0) return nullptr;
      return WaitingMessage(m_Model.DetectorReadiness(), "Tremora_PreparePage_ConnectDetectors");
    case EnterDistances:
      return "Tremora_EnterDistances";
    case StartMeasurement:
    case Obstacles:
      return m_Model.AreUpright() ? nullptr : "Softfoot_Message_Turned";
    default:
      return nullptr;
  }
}

void PreparePageVM::OpenTemperatureDialog() {
  m_Services.Frame.Root.CloseSidebar(LayoutRootViewModel::Right);
  HideTitleAndMessage(true);
  m_Services.Dialogs.Popups.Show(std::make_unique<AddTemperatureDialogVM>(m_DataModel), [self = QPointer(this)] {
    if (self) self->HideTitleAndMessage(false);
  });
}

void PreparePageVM::OpenMachineConditionDialog() {
  m_Services.Frame.Root.CloseSidebar(LayoutRootViewModel::Right);
  m_Services.Dialogs.Popups.Show(std::make_unique<MachineConditionDialogVM>(m_DataModel), [self = QPointer(this)] {
    if (self) self->Update();
  });
}

void PreparePageVM::HideTitleAndMessage(bool isHidden) {
  m_Services.Frame.Root.SetTitleAreaIsVisible(!isHidden);
  m_MessageIsHidden = isHidden;
  Update();
}

}  // namespace Kavrel::Orvo::Tremora

#include "programs/shaft/result/AdjustmentGuideVM.h"

#include "foundation/units/LocalizedUnit.h"
#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/shaft/graph/GraphResultVM.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftMeasurementModel.h"

namespace Kavrel::Orvo::Shaft {
namespace {

struct WayBack {
  ShaftFSMEvent Event;
  char const* Icon;
  char const* Text;
};

// The title area is hidden, so every origin needs a way back. The sub-pages of Prepare return to Prepare.
WayBack WayBackTo(ShaftSuperState state) {
  switch (state) {
    case ShaftSuperState::Measure:
      return {ShaftFSMEvent::Measure, "Legacy.Icon.Measure", "MeasurementPage_Title"};
    case ShaftSuperState::Result:
      return {ShaftFSMEvent::Result, "Legacy.Icon.Result", "ResultPage_Title"};
    case ShaftSuperState::Adjust:
      return {ShaftFSMEvent::Adjust, "Legacy.Icon.Shim", "AdjustPage_Title"};
    case ShaftSuperState::Report:
      return {ShaftFSMEvent::Report, "Legacy.ReportFileIcon", "ReportPage_Title"};
    default:
      return {ShaftFSMEvent::Prepare, "Legacy.Icon.Prepare", "PreparePage_Title"};
  }
}

}  // namespace

AdjustmentGuideVM::AdjustmentGuideVM(ShaftProgramContext const& context, ShaftSuperState previousState,
                                     std::optional<ViewMode> shown)
    : ChosenViewMode(shown),
      m_Context(context),
      m_Model(context.DataModel),
      m_SimModel(context.MeasurementModel.ShaftSimulationModel),
      m_BackEvent(WayBackTo(previousState).Event),
      m_Increments(context.Services.Units,
                   ' ' + LocalizedUnit::AsLocalizedString(context.Services.Units, context.Services.Lexicon,
                                                          Quantity::Length, Classification::Small)),
      m_ResultBar(context.Services.Units, context.Services.Lexicon),
      m_Graph(std::make_unique<GraphResultVM>(context.Services.Units, context.Services.Lexicon)) {
  SetBackIcon(WayBackTo(previousState).Icon);
  SetBackText(context.Services.Lexicon[WayBackTo(previousState).Text]);
  bool const isSingle = shown && *shown != ViewMode::VH;
  SetCurrentViewMode(isSingle ? *shown : m_Model.IsTrain() ? ViewMode::H : ViewMode::V);
  SetIncrementIndex(static_cast<int>(Increments().indexOf(m_Increments.CurrentIncrement())));
  m_Graph->RenderOriginalResultAsShadow = true;
  m_FootFields.IsSelectable = m_FootFields.ShowSubValue = m_FootFields.SetSimulatedValues = true;
}

AdjustmentGuideVM::~AdjustmentGuideVM() = default;

QObject* AdjustmentGuideVM::GraphObject() const { return m_Graph.get(); }
bool AdjustmentGuideVM::AnySimulationValue() const { return m_SimModel.AnySimulationValue(); }

bool AdjustmentGuideVM::SelectedFootHasSimulationValue() const {
  auto const [machine, foot] = m_FootFields.GetSelectedFootField();
  return m_SimModel.FootHasSimValue(machine, foot, ShownDirection());
}

void AdjustmentGuideVM::OnEnter() {
  m_SimModel.SyncFootBeforeAdjustValues();
  WhileShown(m_FootFields.SelectedFootChanged, [this] { OnSelectionChanged(); });
  m_SimModel.StartInput();
  Refresh();
}

void AdjustmentGuideVM::OnExit() {
  m_SimModel.Deactivate();
  // The page is deleted later, perhaps after the data model.
  m_ResultBar.SetContext(nullptr);
  m_FootFields.SetContext(nullptr);
  m_Graph->SetContext(nullptr);
  ViewModelBase::OnExit();
}

void AdjustmentGuideVM::UpdateSub(IResultAdjustSubVM& sub) {
  sub.SetContext(m_SimModel.CalcContext());
  sub.SetConfig(false, m_Model.SetupIsMirrored());
  sub.SetViewMode(CurrentViewMode());
  sub.SetVisibilityAndZoom(CurrentCouplingIndex(), m_Model.IsTrain() ? 3 : 2);
  sub.SetActiveItem(CurrentCouplingIndex());
}

void AdjustmentGuideVM::Refresh() {
  SetCurrentCouplingIndex(m_Model.CurrentCouplingIndex());
  SetCouplingCount(m_Model.CouplingCount());
  SetPlusIsUp(CurrentViewMode() == ViewMode::V || !m_Model.SetupIsMirrored());

  // Deactivate removes the trial moves from the old context's couplings, so its feet have their measured positions.
  m_SimModel.Deactivate();
  UpdateSub(m_FootFields);
  m_FootFields.UpdateResult();
  m_SimModel.StartInput();
  UpdateSub(m_ResultBar);
  m_ResultBar.UpdateResult();

  if (!m_Model.IsTrain() && m_Model.LockedFeet().Count() == 0) {
    m_FootFields.SetSmachineFootFieldHidden();
    for (int foot = 0; foot < m_Model.CurrentFootCount(0); ++foot) {
      for (Direction const direction : Directions) m_Model.SetSimulationValue(0, foot, direction, 0);
    }
  }
  OnSelectionChanged();
}

void AdjustmentGuideVM::OnSelectionChanged() {
  auto const [machine, foot] = m_FootFields.GetSelectedFootField();
  m_Graph->SetSelectedFoot(machine, foot);
  UpdateSub(*m_Graph);
  m_Graph->UpdateResult();
  SetFootIsSelected(machine >= 0);

  SetMessage(
      m_Context.Services.Lexicon[!m_Model.IsMeasured(CurrentCouplingIndex()) ? "AdjustmentGuide_No_Measurement_Made"
                                 : FootIsSelected() ? "AdjustmentGuide_Message_Foot_Is_Selected"
                                                    : "AdjustmentGuide_Message_Select_FeetPair"]);
  RefreshCommands();
}

void AdjustmentGuideVM::ChangeViewMode(ViewMode value) {
  SetCurrentViewMode(value);
  ChosenViewMode = value;
  m_FootFields.UnSelectFootField();
  Refresh();
}

void AdjustmentGuideVM::StepCoupling(int step) {
  m_Model.SetCurrentCouplingIndex(CurrentCouplingIndex() + step);
  m_FootFields.UnSelectFootField();
  Refresh();
}

void AdjustmentGuideVM::UpdateSimValue(int sign) {
  auto const [machine, foot] = m_FootFields.GetSelectedFootField();
  if (machine < 0) return;
  m_Increments.SetCurrentIncrement(Increments().value(IncrementIndex()));
  double const old = m_Model.GetSimulationValue(machine, foot, ShownDirection());
  double const value = (std::isnan(old) ? 0 : old) + sign * m_Increments.IncrementValue();
  // Steps that cancel each other leave a rounding error, which would count as a value.
  SetSelectedValue(std::abs(value) < 1e-9 ? 0 : value);
}

void AdjustmentGuideVM::SetSelectedValue(double value) {
  auto const [machine, foot] = m_FootFields.GetSelectedFootField();
  if (machine < 0) return;
  m_Model.SetSimulationValue(machine, foot, ShownDirection(), value);
  Refresh();
}

void AdjustmentGuideVM::AskToClearAll() {
  Lexicon const& texts = m_Context.Services.Lexicon;
  ConfirmDialogBuilder(m_Context.Services.Dialogs.Popups, Yes::Deletes)
      .Title(texts["AdjustmentGuide_ConfirmClearAll_Title"])
      .Message(texts["AdjustmentGuide_ConfirmClearAll_Message"])
      .OnOk([this](Dialog&) {
        m_Model.ClearAllSimulationValues();
        Refresh();
      })
      .Show();
}

void AdjustmentGuideVM::GoBack() {
  m_Model.ClearAllSimulationValues();
  m_Context.Program.SendEvent(m_BackEvent);
}

}  // namespace Kavrel::Orvo::Shaft

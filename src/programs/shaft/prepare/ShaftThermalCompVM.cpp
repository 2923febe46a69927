#include "programs/shaft/prepare/ShaftThermalCompVM.h"

#include "gui/framework/Frame.h"
#include "gui/framework/elements/VisualTree.h"
#include "programs/framework/Alerts.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftSetupDatabase.h"

namespace Kavrel::Orvo::Shaft {

ObjectListModel<ModelFieldVM>& ThermalGroupVM::Fields(Direction direction) {
  return direction == Direction::V ? m_Vertical : m_Horizontal;
}

void ThermalGroupVM::Refresh() {
  for (Direction const direction : {Direction::V, Direction::H}) {
    for (auto const& field : Fields(direction)) field->Refresh();
  }
  SetAcceptVerticalInput(m_Accepts(Direction::V));
  SetAcceptHorizontalInput(m_Accepts(Direction::H));
}

ShaftThermalCompBaseVM::ShaftThermalCompBaseVM(ShaftProgramContext const& context, bool isAtFeet)
    : SetupPageVM(context), m_IsAtFeet(isAtFeet) {
  connect(this, &ShaftThermalCompBaseVM::IsHorizontalChanged, this,
          [this] { Send(IsHorizontal() ? ShaftFSMEvent::ThermalModeH : ShaftFSMEvent::ThermalModeV); });
}

void ShaftThermalCompBaseVM::OnEnter() {
  SetupPageVM::OnEnter();
  WhileShown(m_Model.UpdateNeeded, [this](UpdateFlags flags) {
    if (HasFlag(flags, UpdateFlags::ThermalCompensation)) Refresh();
  });
  Refresh();
}

void ShaftThermalCompBaseVM::Refresh() {
  for (auto const& group : Groups) group->Refresh();
  Q_EMIT Updated();
}

bool ShaftThermalCompBaseVM::IsTrain() const { return m_Model.IsTrain(); }
bool ShaftThermalCompBaseVM::ThermalCompensationEnabled() const { return m_Model.ThermalCompensationEnabled(); }
void ShaftThermalCompBaseVM::SetThermalCompensationEnabled(bool value) { m_Model.SetThermalCompensationEnabled(value); }

// The keypad continues with the same field of the other direction; it closes when that one cannot be used.
void ShaftThermalCompBaseVM::ToggleMode() {
  Frame& frame = m_Context.Services.Frame;
  auto const pathOf = [](QQuickItem const* element) {
    auto const* const field = VisualTree::DataContext<InputFieldVM>(element);
    return field ? field->Path() : QString();
  };
  QString path = pathOf(frame.Focus.CurrentFocus());
  IsHorizontal() ? path.replace("-H-", "-V-") : path.replace("-V-", "-H-");
  SetIsHorizontal(!IsHorizontal());
  frame.Focus.Next([&](QQuickItem* element) { return FocusManager::CanBeUsed(element) && pathOf(element) == path; });
  QQuickItem* const field = frame.Focus.CurrentFocus();
  if (!field || !FocusManager::CanBeUsed(field)) frame.Root.CloseSidebar(LayoutRootViewModel::Right);
}

ThermalGroupVM& ShaftThermalCompBaseVM::AddGroup(int machine, std::function<bool(Direction)> accepts,
                                                 std::function<void()> clear) {
  // Each page removes what was entered on the other one.
  char const* const body = m_IsAtFeet ? "Thermal_Remove_AtCouplings_Body" : "Thermal_Remove_AtFeet_Body";
  auto const ask = [this, body, clear = std::move(clear)] {
    AskToConfirm(m_Context.Services, "Thermal_Remove_Title", body, Yes::Deletes, [self = QPointer(this), clear] {
      if (self) clear();
    });
  };
  auto& group = Groups.Add(std::make_unique<ThermalGroupVM>(std::move(accepts), ask));
  group.SetLetter(m_Model.Machine(machine).Label);
  group.SetName(ShaftSetupDatabase::DisplayName(m_Model.Machine(machine), m_Context.Services.Lexicon));
  return group;
}

ModelFieldVM& ShaftThermalCompBaseVM::AddField(ThermalGroupVM& group, Direction direction, QString const& name,
                                               QString const& label, std::function<double()> read,
                                               std::function<void(double)> write) {
  bool const isVertical = direction == Direction::V;
  auto& field = group.Fields(direction).Add(std::make_unique<ModelFieldVM>(std::move(read), std::move(write)));
  field.SetPath("thermal/" + group.Letter() + (isVertical ? "-V-" : "-H-") + name);
  field.SetPriority((isVertical ? 0 : 100) + m_FieldCount++);
  field.SetFocusGroup("root/shaft/thermal");
  field.SetClassification(Classification::Small);
  field.SetNegatable(true);
  field.SetLargeInfoText(label);
  field.SetDescription(group.Letter() + ": " + label + ", " +
                       m_Context.Services.Lexicon[isVertical ? "Thermal_Vertical" : "Thermal_Horizontal"].toLower());
  return field;
}

ShaftThermalCompVM::ShaftThermalCompVM(ShaftProgramContext const& context)
    : ShaftThermalCompBaseVM(context, false), m_CouplingIndex(m_Model.CurrentVeruMenuCoupling().value()) {
  using Side = ShaftDataModel::Side;
  using Kind = ShaftDataModel::Kind;
  Lexicon const& texts = context.Services.Lexicon;
  bool const showsGaps = m_Model.ShowGap() && m_Model.Coupling(m_CouplingIndex).Diameter() > 0;
  bool const isMirrored = m_Model.SetupIsMirrored();
  for (Side const side : {isMirrored ? Side::M : Side::S, isMirrored ? Side::S : Side::M}) {
    int const machine = m_CouplingIndex + (side == Side::M ? 1 : 0);
    auto& group = AddGroup(
        machine,
        [=, this](Direction direction) { return !m_Model.HasMachineThermalCompensationAtFeet(machine, direction); },
        [=, this] { m_Model.ClearThermalOnMachine(machine); });
    for (Direction const direction : {Direction::V, Direction::H}) {
      for (Kind const kind : {Kind::Offset, Kind::Angle}) {
        QString const name = kind == Kind::Offset ? "Offset" : "Angle";
        QString const label = texts["SelectedTolerance_" + name];
        auto& field = AddField(
            group, direction, name, kind == Kind::Angle && showsGaps ? texts["Thermal_AngleNotGap"] : label,
            [=, this] {
              return m_Model.GetThermalCompensation(m_CouplingIndex, side, direction, kind).PresentationValue();
            },
            [=, this](double value) {
              m_Model.SetThermalCompensationCoupling(m_CouplingIndex, side, direction, kind, value);
            });
        field.SetLargeInfoText(label);
        field.SetQuantity(kind == Kind::Offset ? Quantity::Length : Quantity::Angle);
      }
    }
  }
}

bool ShaftThermalCompVM::HasValues() const { return m_Model.HasThermalCompensation(m_CouplingIndex); }

ShaftThermalCompMachineVM::ShaftThermalCompMachineVM(ShaftProgramContext const& context)
    : ShaftThermalCompBaseVM(context, true), m_MachineIndex(m_Model.CurrentVeruMenuMachine().value()) {
  using enum ShaftDataModel::ThermPosition;
  m_AllDistancesEntered = m_Model.CanEnterThermalCompensarionOnFeet(m_MachineIndex);
  auto& group = AddGroup(
      m_MachineIndex,
      [this](Direction direction) {
        return !m_Model.HasMachineThermalCompensationAtAnyCoupling(m_MachineIndex, direction);
      },
      [this] {
        m_Model.ClearThermalOnCoupling(m_MachineIndex, Direction::H);
        m_Model.ClearThermalOnCoupling(m_MachineIndex, Direction::V);
      });
  bool const isMirrored = m_Model.SetupIsMirrored();
  for (Direction const direction : {Direction::V, Direction::H}) {
    for (auto const position : {isMirrored ? Last : First, isMirrored ? First : Last}) {
      if (position == Last && m_Model.CurrentFootCount(m_MachineIndex) == 1) continue;
      AddField(
          group, direction, position == First ? "First" : "Last",
          QString("F%1").arg(position == First ? 1 : m_Model.CurrentFootCount(m_MachineIndex)),
          [=, this] { return m_Model.GetThermalCompensation(m_MachineIndex, direction, position); },
          [=, this](double value) { m_Model.SetThermalCompensation(m_MachineIndex, direction, position, value); });
    }
  }
}

bool ShaftThermalCompMachineVM::HasValues() const { return m_Model.HasThermalCompensationMachine(m_MachineIndex); }

}  // namespace Kavrel::Orvo::Shaft

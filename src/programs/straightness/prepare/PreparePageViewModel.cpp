#include "programs/straightness/prepare/PreparePageViewModel.h"

#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/popups/DialogBuilder.h"

namespace Kavrel::Orvo::Straightness {

PreparePageViewModel::PreparePageViewModel(StraightnessContext const& context, StraightnessToleranceListVM& tolerances)
    : Table(context), m_Context(context), m_Tolerances(&tolerances) {
  Table.SetShowName(BoreCenterMode());
}

void PreparePageViewModel::OnEnter() {
  ViewModelBase::OnEnter();
  Table.OnEnter();
  WhileShown(Table, "ActiveIndex", [this] { RefreshCommands(); });
  WhileShown(m_Context.Logic.DataUpdated, [this] { SetHasData(m_Context.DataModel.HasReadings()); });
  SetHasData(m_Context.DataModel.HasReadings());
  m_PointCount = 0;
  m_Start = m_End = m_Interval = NAN;
  m_KeepsInterval = false;
  for (StraightnessMeasurementPoint& point : m_Points) point = {QUuid::createUuid(), NAN, {}, {}};
  Table.SetHasTypedDistance(false);
  Q_EMIT GuideChanged();
  SetPointGuideVisible(m_Context.DataModel.CurrentData().empty());
  RefreshCommands();
}

void PreparePageViewModel::OnExit() {
  ViewModelBase::OnExit();
  Table.OnExit();
  SetPointGuideVisible(false);
}

void PreparePageViewModel::SetPointCount(int value) {
  if (!PointGuideVisible()) return;
  int const count = std::clamp(value, 0, MaxPointCount);
  if (std::exchange(m_PointCount, count) != count) {
    std::ranges::copy(m_Context.DataModel.CurrentData(), m_Points.begin());
    m_Context.DataModel.SetPoints({m_Points.begin(), m_Points.begin() + count});
    Table.HasTypedDistance() ? UpdateGuide() : Spread();
    RefreshCommands();
  } else if (value != count) {
    Q_EMIT GuideChanged();  // the field shows the limit
  }
}

void PreparePageViewModel::SetPosition(double& position, double value) {
  if (!PointGuideVisible() || IsSameValue(position, value)) return;
  position = value;
  if (&position == &m_End) m_KeepsInterval = false;
  Spread();
}

void PreparePageViewModel::SetInterval(double value) {
  if (!PointGuideVisible() || IsSameValue(m_Interval, value)) return;
  m_Interval = value;
  m_KeepsInterval = true;
  Spread();
}

void PreparePageViewModel::UpdateGuide() {
  if (m_PointCount > 0 && m_KeepsInterval)
    m_End = StraightnessDataModel::CalculateEndPosition(m_Start, m_Interval, m_PointCount);
  else if (m_PointCount > 0)
    m_Interval = StraightnessDataModel::CalculateInterval(m_Start, m_End, m_PointCount);
  Q_EMIT GuideChanged();
}

void PreparePageViewModel::Spread() {
  UpdateGuide();
  if (std::isnan(m_Start + m_End) || m_PointCount == 0) return;
  m_Context.DataModel.SpreadPointsByPositions(m_Start, m_End);
  for (StraightnessMeasurementPoint& point : m_Points) point.Distance = NAN;
  Table.SetHasTypedDistance(false);
}

void PreparePageViewModel::CloseGuide() {
  m_Context.Services.Frame.Root.CloseSidebar(LayoutRootViewModel::Right);
  SetPointGuideVisible(false);
  RefreshCommands();
}

void PreparePageViewModel::FocusNext() {
  FocusManager& focus = m_Context.Services.Frame.Focus;
  QList<QQuickItem*> const fields = focus.GetFocusables();
  auto const isEmpty = [](QQuickItem* element) {
    auto const* const field = qobject_cast<InputField*>(element);
    return field && field->StringValue().isEmpty();
  };
  bool const isComplete = std::ranges::none_of(fields, isEmpty);
  focus.Next([&](QQuickItem* element) {
    return FocusManager::CanBeUsed(element) && (isComplete || isEmpty(element) || element == fields.front());
  });
}

void PreparePageViewModel::EnterDistances() {
  bool const usesGuide = PointGuideVisible() && !Table.HasTypedDistance();
  if (usesGuide && InputField::FocusEmpty(m_Context.Services.Frame.Focus, "guide")) return;
  auto const row = std::ranges::find(Table.Rows, false, [](auto const& one) { return one->CanSubmitDistance; });
  if (row != Table.Rows.end()) Table.EditDistanceCommand()->Execute((*row)->Index - 1);
}

void PreparePageViewModel::AddPoint() {
  Table.CloseAndSubmit();
  StraightnessDataModel& data = m_Context.DataModel;
  // The new point is the next to be measured, unless another one is waiting.
  auto const* const stored = data.Find(QUuid(data.StoredPoint()));
  if (!BoreCenterMode() && stored && stored->IsMeasured()) data.StorePoint({});
  data.CreatePoint();
  (BoreCenterMode() ? Table.SelectRowCommand() : Table.EditDistanceCommand())->Execute(Table.Rows.Count() - 1);
}

void PreparePageViewModel::AskToDelete() {
  if (!CanDeleteDistance()) return;
  Table.CloseAndSubmit();
  ResultTableRow const& row = *Table.ActiveRow();
  ApplicationServices const& services = m_Context.Services;
  QString message = Format(u"#{0} - {1} {2}", row.Index,
                           services.Units.ViewString(row.Distance, Quantity::Length, Classification::Medium),
                           services.Units.GetDefaultUnitString(Quantity::Length, Classification::Medium));
  if (m_Context.DataModel.IsMeasured(row.Id)) {
    message += '\n';
    message += services.Lexicon[BoreCenterMode() ? "BoreCenter_ConfirmDelete_Body" : "Straightness_ConfirmDelete_Body"];
  }
  ConfirmDialogBuilder(services.Dialogs.Popups, Yes::Deletes)
      .Title(
          services.Lexicon[BoreCenterMode() ? "BoreCenter_ConfirmDelete_Header" : "Straightness_ConfirmDelete_Header"])
      .Message(message)
      .OnOk([this, id = row.Id](Dialog&) { m_Context.Logic.DeletePoint(id); })
      .Show();
}

}  // namespace Kavrel::Orvo::Straightness

#include "programs/shaft/measure/ManualEntryDialogViewModel.h"

#include "calculations/shaft/AngleAngle.h"
#include "foundation/texts/Lexicon.h"
#include "persistence/document/ShaftMeasurement.h"
#include "programs/shaft/model/ShaftCoupling.h"
#include "programs/shaft/model/ShaftSetupDatabase.h"

namespace Kavrel::Orvo::Shaft {

ManualEntryDialogViewModel::ManualEntryDialogViewModel(ShaftCoupling const& coupling, bool showGap, bool isMirrored,
                                                       std::optional<ManualEntryValue> const& initial,
                                                       Lexicon const& texts)
    // Without the length of the spacer, two angles cannot be converted to an offset.
    : m_MeasurementType(coupling.AB() > 0 ? coupling.MountedResultType() : ShaftMeasurementType::OffsetAngle),
      m_DistanceAB(coupling.AB()),
      m_ShowGap(showGap && coupling.Diameter() > 0) {
  if (m_ShowGap) m_AngleFactor = coupling.Diameter();
  SetHeaderText(QString("%1 %2 - %3")
                    .arg(texts["ResultPage_CouplingView"], coupling.Label,
                         ShaftSetupDatabase::TypeName(coupling.CouplingType(), texts)));
  for (bool const isVertical : {true, false}) {
    for (bool const isLeft : {true, false}) AddField(isVertical, isLeft, isMirrored, texts);
  }
  if (!initial) return;

  std::array values{initial->V1, initial->V2 * m_AngleFactor, initial->H1, initial->H2 * m_AngleFactor};
  if (!HasOffsets()) {
    OffsetAngleOperations entered;
    entered.Set(Direction::V, initial->V1, initial->V2);
    entered.Set(Direction::H, initial->H1, initial->H2);
    auto const angles = AngleAngle::From(entered, m_DistanceAB);
    values = {angles.VerticalAAngle, angles.VerticalBAngle, angles.HorizontalAAngle, angles.HorizontalBAngle};
    for (double& value : values) value *= m_AngleFactor;
  }
  for (int i = 0; i < Fields.Count(); ++i) Fields.At(i)->SetRealValue(values[i]);
}

void ManualEntryDialogViewModel::AddField(bool isVertical, bool isLeft, bool isMirrored, Lexicon const& texts) {
  auto const kind = isLeft && HasOffsets() ? CalculationType::Offset
                    : m_ShowGap            ? CalculationType::Gap
                                           : CalculationType::Angle;
  QString name = texts[kind == CalculationType::Offset ? "ManualEntry_Offset"
                       : kind == CalculationType::Gap  ? "ManualEntry_Gap"
                                                       : "ManualEntry_Angle"];
  if (!HasOffsets()) name += isLeft ? " A" : " B";

  auto& field = Fields.Add(std::make_unique<ManualEntryFieldVM>());
  field.SetPriority(Fields.Count());
  field.SetPath(QString("manualentry/") + (isVertical ? "v" : "h") + (isLeft ? "1" : "2"));
  field.SetLargeInfoText(name);
  field.SetDescription(texts[isVertical ? "ManualEntry_Vertical" : "ManualEntry_Horizontal"] + " · " + name);
  field.SetQuantity(kind == CalculationType::Angle ? Quantity::Angle : Quantity::Length);
  field.SetClassification(Classification::Small);
  field.SetNegatable(true);
  field.SetValidMinMaxSpan({{-Limit, Limit}});
  field.SetIconScaleX(IconSelector::ResultIconFlipX(true, m_MeasurementType, true, isLeft, isMirrored) ? -1 : 1);
  // Only the view from above is turned over by mirroring: up stays up.
  field.SetIconScaleY(IconSelector::ResultIconFlipY(true, m_MeasurementType, !isVertical, isMirrored) ? -1 : 1);
  m_FieldChanges.push_back(field.SubscribePropertyChanged("RealValue", [this, &field, kind] {
    field.SetIcon(IconSelector::GetResultBoxIcon(true, SignOf(field.Value()), kind, m_MeasurementType));
    RefreshCommands();
  }));
  field.SetRealValue(NAN);
}

bool ManualEntryDialogViewModel::HasInput() const {
  return std::ranges::any_of(Fields, [](auto const& field) { return !field->IsEmpty(); });
}

void ManualEntryDialogViewModel::Accept() {
  auto const offsetAndAngle = [this](int firstField) {
    double const left = Fields.At(firstField)->Value(), right = Fields.At(firstField + 1)->Value() / m_AngleFactor;
    if (HasOffsets()) return std::pair(left, right);
    double const angle = left / m_AngleFactor + right;
    return std::pair(-m_DistanceAB * std::sin(right) / std::cos(angle), angle);
  };
  ManualEntryValue entry;
  std::tie(entry.V1, entry.V2) = offsetAndAngle(0);
  std::tie(entry.H1, entry.H2) = offsetAndAngle(2);
  Accepted(entry);
  RequestClose();
}

}  // namespace Kavrel::Orvo::Shaft

#include "programs/straightness/model/StraightnessToleranceService.h"

#include <QRegularExpression>

namespace Kavrel::Orvo::Straightness {

bool IsSameTolerance(StraightnessToleranceSO const& a, StraightnessToleranceSO const& b) {
  auto const isSame = [](std::optional<ToleranceInterval> const& x, std::optional<ToleranceInterval> const& y) {
    return x && y ? IsSameValue(x->Min, y->Min) && IsSameValue(x->Max, y->Max) : !x && !y;
  };
  return IsBuiltIn(a) == IsBuiltIn(b) && a.Name == b.Name && isSame(a.Vertical(), b.Vertical()) &&
         isSame(a.Horizontal(), b.Horizontal());
}

StraightnessToleranceService::StraightnessToleranceService(StraightnessConfigurationManager& configuration,
                                                           StraightnessDataModel& dataModel)
    : m_Configuration(configuration), m_DataModel(dataModel) {
  if (!dataModel.Tolerance()) SetSessionTolerance(GetLastUsed(), false);
}

TolerancePtr StraightnessToleranceService::GetLastUsed() const {
  TolerancePtr const lastUsed = GetTolerance(m_Configuration.Current.LastUsedToleranceName);
  return lastUsed ? lastUsed : m_NoTolerance;
}

void StraightnessToleranceService::SetLastUsed(QString const& toleranceName) {
  m_Configuration.Current.LastUsedToleranceName = toleranceName;
  m_Configuration.Save();
}

std::vector<TolerancePtr> StraightnessToleranceService::Get() const {
  std::vector<TolerancePtr> all = m_Configuration.Current.Tolerances;
  all.insert(all.begin(), m_NoTolerance);
  return all;
}

TolerancePtr StraightnessToleranceService::GetTolerance(QString const& name) const {
  for (TolerancePtr const& tolerance : Get()) {
    if (tolerance->Name == name) return tolerance;
  }
  return nullptr;
}

bool StraightnessToleranceService::IsNameTaken(QString const& name) const {
  return std::ranges::any_of(m_Configuration.Current.Tolerances, [&](TolerancePtr const& one) {
    return one->Name.trimmed().toUpper() == name.trimmed().toUpper();
  });
}

bool StraightnessToleranceService::Validate(StraightnessToleranceSO const& tolerance) const {
  auto const isValid = [](std::optional<ToleranceInterval> const& limits) {
    return !limits || limits->Min < limits->Max;
  };
  return !tolerance.Name.trimmed().isEmpty() && !IsNameTaken(tolerance.Name) &&
         (tolerance.Vertical() || tolerance.Horizontal()) && isValid(tolerance.Vertical()) &&
         isValid(tolerance.Horizontal());
}

TolerancePtr StraightnessToleranceService::Add(StraightnessToleranceSO const& tolerance) {
  if (!Validate(tolerance)) throw std::invalid_argument("Tolerance could not be added.");
  auto const added = std::make_shared<StraightnessToleranceSO>(tolerance);
  added->Name = added->Name.trimmed();
  m_Configuration.Current.Tolerances.push_back(added);
  m_Configuration.Save();
  ToleranceListUpdated();
  return added;
}

void StraightnessToleranceService::Delete(QString const& toleranceName) {
  if (GetSessionTolerance().Name == toleranceName) SetSessionTolerance(m_NoTolerance, true);
  std::erase(m_Configuration.Current.Tolerances, GetTolerance(toleranceName));
  m_Configuration.Save();
  ToleranceListUpdated();
}

void StraightnessToleranceService::SetSessionTolerance(TolerancePtr const& tolerance, bool updateLastUsed) {
  if (!tolerance) throw std::invalid_argument("tolerance");
  if (m_DataModel.Tolerance() && IsSameTolerance(*m_DataModel.Tolerance(), *tolerance)) return;
  if (!m_DataModel.SetTolerance(tolerance)) return;
  if (updateLastUsed) SetLastUsed(tolerance->Name);
  SessionToleranceChanged();
}

void StraightnessToleranceService::CheckAndResolveToleranceConflict() {
  if (IsBuiltIn(GetSessionTolerance())) return;
  StraightnessToleranceSO copy = GetSessionTolerance();
  auto const isFinite = [](std::optional<ToleranceInterval> const& limits) {
    return !limits || (std::isfinite(limits->Min) && std::isfinite(limits->Max));
  };
  if (copy.Name.isEmpty() || copy.Name.size() > MaxForeignNameLength) return;
  if (!isFinite(copy.Vertical()) || !isFinite(copy.Horizontal())) return;
  while (TolerancePtr const stored = GetTolerance(copy.Name)) {
    if (IsSameTolerance(*stored, copy)) return SetSessionTolerance(stored, false);
    copy.Name = GenerateToleranceCopyName(copy.Name);
  }
  if (Validate(copy)) SetSessionTolerance(Add(copy), false);
}

QString StraightnessToleranceService::GenerateToleranceCopyName(QString const& name) {
  // A longer number would not fit into 64 bits, and counts as part of the name.
  static QRegularExpression const number(R"(\(([0-9]{1,18})\)\z)");
  auto const match = number.match(name);
  if (!match.hasMatch()) return name + " (1)";
  return name.left(match.capturedStart()) + '(' + QString::number(match.captured(1).toLongLong() + 1) + ')';
}

}  // namespace Kavrel::Orvo::Straightness

#pragma once

#include "programs/straightness/model/StraightnessDataModel.h"

namespace Kavrel::Orvo::Straightness {

// Both limits belong to the interval. Without an interval every value is within.
inline bool IsWithinTolerance(std::optional<ToleranceInterval> const& interval, double value) {
  constexpr double Rounding = 1e-9;  // mm; a point on the reference line may be at -1e-17
  return !interval || (interval->Min - Rounding <= value && value <= interval->Max + Rounding);
}
// The built-in entry "no tolerance".
inline bool IsBuiltIn(StraightnessToleranceSO const& tolerance) {
  return dynamic_cast<NoStraightnessToleranceSO const*>(&tolerance) != nullptr;
}
bool IsSameTolerance(StraightnessToleranceSO const& a, StraightnessToleranceSO const& b);

// The user's list of tolerances, and the tolerance of the open measurement.
class StraightnessToleranceService {
 public:
  // Longer names from measurement files stay out of the list.
  static constexpr int MaxForeignNameLength = 100;

  // A new measurement gets the tolerance that was used last.
  StraightnessToleranceService(StraightnessConfigurationManager& configuration, StraightnessDataModel& dataModel);

  // The built-in entry, then the user's in stored order.
  std::vector<TolerancePtr> Get() const;
  // Null for an unknown name; the built-in entry for an empty one.
  TolerancePtr GetTolerance(QString const& name) const;
  bool IsNameTaken(QString const& name) const;
  bool Validate(StraightnessToleranceSO const& tolerance) const;
  // Returns the new entry, whose name is trimmed. Throws std::invalid_argument unless Validate accepts it.
  TolerancePtr Add(StraightnessToleranceSO const& tolerance);
  void Delete(QString const& toleranceName);

  StraightnessToleranceSO const& GetSessionTolerance() const {
    return m_DataModel.Tolerance() ? *m_DataModel.Tolerance() : *m_NoTolerance;
  }
  bool CanSetSessionTolerance() const { return !m_DataModel.IsLocked(); }
  void SetSessionTolerance(TolerancePtr const& tolerance, bool updateLastUsed);
  // What a new measurement gets. The built-in entry when there is none, or when it was deleted.
  TolerancePtr GetLastUsed() const;
  void SetLastUsed(QString const& toleranceName);

  // Adds the tolerance of an opened measurement to the list, under a copy name when its own is taken by other limits.
  // One that is not fit for the list stays with its measurement only.
  void CheckAndResolveToleranceConflict();
  // "Pump" becomes "Pump (1)", and that "Pump (2)".
  static QString GenerateToleranceCopyName(QString const& name);

  Event<> ToleranceListUpdated, SessionToleranceChanged;

 private:
  StraightnessConfigurationManager& m_Configuration;
  StraightnessDataModel& m_DataModel;
  TolerancePtr const m_NoTolerance = std::make_shared<NoStraightnessToleranceSO>();
};

}  // namespace Kavrel::Orvo::Straightness

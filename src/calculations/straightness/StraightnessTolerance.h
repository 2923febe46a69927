#pragma once

#include <optional>

#include "platform/Event.h"

namespace Kavrel::Orvo {

enum class ToleranceResult { NotSet, Within, Outside, Invalid };

// Provides the length that selects the size band of a tolerance.
class ITableSizeProvider {
 public:
  virtual ~ITableSizeProvider() = default;
  virtual double TableSize() const = 0;
};

// Compares referenced values with limits: custom ones for each axis, or those of the size band for the row's length.
class StraightnessTolerance {
 public:
  enum class KindOfTolerance { Custom, ISO1, ISO2 };
  using Limit = std::optional<double>;

  // Must outlive the tolerance, or be set to null before it is destroyed.
  ITableSizeProvider const* SizeProvider = nullptr;

  bool TolerancesSet() const { return m_TolerancesSet; }
  void SetTolerancesSet(bool value) { Set(m_TolerancesSet, value); }
  KindOfTolerance Kindof() const { return m_Kindof; }
  void SetKindof(KindOfTolerance value) { Set(m_Kindof, value); }
  Limit LowerHorizontalTolerance() const { return m_LowerHorizontalTolerance; }
  void SetLowerHorizontalTolerance(Limit value) { Set(m_LowerHorizontalTolerance, value); }
  Limit UpperHorizontalTolerance() const { return m_UpperHorizontalTolerance; }
  void SetUpperHorizontalTolerance(Limit value) { Set(m_UpperHorizontalTolerance, value); }
  Limit LowerVerticalTolerance() const { return m_LowerVerticalTolerance; }
  void SetLowerVerticalTolerance(Limit value) { Set(m_LowerVerticalTolerance, value); }
  Limit UpperVerticalTolerance() const { return m_UpperVerticalTolerance; }
  void SetUpperVerticalTolerance(Limit value) { Set(m_UpperVerticalTolerance, value); }

  // While updates are suspended, changes raise no event; one is raised when the suspension ends.
  bool SuspendUpdates() const { return m_SuspendUpdates; }
  void SetSuspendUpdates(bool value);
  Event<> TolerancesChanged;

  // The limit of the row's size band; NaN for a row that is too long or unknown.
  double ISOLimit() const;
  ToleranceResult CheckTolerance(Limit low, Limit high, double value) const;
  ToleranceResult CheckVerticalTolerances(double value) const {
    return CheckTolerance(m_LowerVerticalTolerance, m_UpperVerticalTolerance, value);
  }
  ToleranceResult CheckHorizontalTolerances(double value) const {
    return CheckTolerance(m_LowerHorizontalTolerance, m_UpperHorizontalTolerance, value);
  }

 private:
  template <class T>
  void Set(T& field, T value) {
    field = value;
    if (!m_SuspendUpdates) TolerancesChanged();
  }

  bool m_TolerancesSet = false;
  KindOfTolerance m_Kindof = KindOfTolerance::Custom;
  Limit m_LowerHorizontalTolerance;
  Limit m_UpperHorizontalTolerance;
  Limit m_LowerVerticalTolerance;
  Limit m_UpperVerticalTolerance;
  bool m_SuspendUpdates = false;
};

}  // namespace Kavrel::Orvo

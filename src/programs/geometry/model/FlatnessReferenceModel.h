#pragma once

#include "programs/geometry/model/GeoBaseDataModel.h"

namespace Kavrel::Orvo::GeoBase {

// Places the grid's reference plane as the user has chosen, and stores the choice with the measurement.
class FlatnessReferenceModel {
 public:
  // Starts in the stored mode if that is offered, else in the first one offered.
  explicit FlatnessReferenceModel(GeoBaseDataModel& dataModel);

  // The mode that is shown. While a point or a distance is missing, that is the first one offered; the chosen mode
  // comes back with the last value.
  FlatnessReferenceMode CurrentReferenceMode() const { return m_Shown; }
  std::vector<FlatnessReferenceMode> AvailableModes() const;
  bool CanSetReferenceMode(FlatnessReferenceMode mode, bool allPointsMeasured) const;
  // There is a mode for the present values and distances.
  bool CanShowResult(bool allPointsMeasured) const {
    return CanSetReferenceMode(m_Chosen, allPointsMeasured) ||
           CanSetReferenceMode(AvailableModes().front(), allPointsMeasured);
  }
  // With `canReset`, choosing the current mode searches its best reference again.
  void SetReferenceMode(FlatnessReferenceMode mode, bool canReset);
  // After the heights have changed. Stored reference points stay where they are.
  void Recalculate(bool allPointsMeasured);

  bool HasReferencePoints() const { return m_Shown <= FlatnessReferenceMode::BestReferenceNegative; }
  bool IsReferencePoint(GridPoint const& point) const {
    return HasReferencePoints() && m_Entity.Plane.IsReference(point);
  }
  bool CanFormReferencePlane(GeoBaseDataModel::ReferencePoints const& points) const;
  bool TrySetReferencePoints(GeoBaseDataModel::ReferencePoints const& points);
  // The reference points are those that the mode would choose by itself.
  bool IsDefaultReference() const;

  Event<> ReferenceChanged;

 private:
  void ApplyMode();
  std::vector<int> ReferenceIndices() const;

  GeoBaseDataModel& m_DataModel;
  CartesianEntity& m_Entity;
  FlatnessReferenceMode m_Chosen = FlatnessReferenceMode::Raw, m_Shown = m_Chosen;
  // Marked by the user, or stored when the program opened: CustomRef takes them again after another mode.
  GeoBaseDataModel::ReferencePoints m_MarkedPoints;
};

}  // namespace Kavrel::Orvo::GeoBase

#pragma once

#include <optional>
#include <span>
#include <vector>

#include "calculations/shaft/OffsetAngleLive.h"
#include "calculations/shaft/OffsetAngleOperations.h"

namespace Kavrel::Orvo {

// Distances along the shafts as the user enters them; NaN until then.
struct OffsetAngleDistances {
  double DistanceSM = NAN;  // stationary to movable detector
  double DistanceSC = NAN;  // stationary detector to coupling centre
  double DistanceAB = NAN;  // between the two coupling points of a spacer or cardan shaft
};

// The misalignment of one coupling from two detectors on its shafts: fitted to readings at three or more rotation
// angles, kept current while a machine is moved, or entered by hand. A value entered by hand overrides a live one, and
// a live one overrides the fitted one.
class OffsetAngle : public IOffsetAngle {
 public:
  explicit OffsetAngle(OffsetAngleDistances const& distances = {}) : Distances(distances) {}
  OffsetAngle(OffsetAngle const&) = delete;
  OffsetAngle& operator=(OffsetAngle const&) = delete;

  // Read at every evaluation: the results follow a change without a new fit.
  OffsetAngleDistances Distances;
  // From a detector's measuring plane to the fixture from which the distances are measured.
  double PsdFixtureOffset = NAN;
  // Whether live values take part in the results.
  bool UseAdjustedResult = true;
  OffsetAngleLiveMethod CurrentLiveMethod = OffsetAngleLiveMethod::None;

  // Any result may have changed. A reading of a two-axis detector may raise it twice.
  Event<> OffsetAngleChanged;

  double Offset(Direction direction) const override;
  double Angle(Direction direction) const override;
  bool HasRequiredDistances() const;
  bool HasOffsetAngleResult() const { return HasRequiredDistances() && m_HasPositionYchannel; }

  void AddMeasurementPoint(std::span<OffsetAngleDataPair const> pairs);
  void SetMeasurementPoints(std::vector<OffsetAngleDataPair> pairs);
  // Live data and values entered by hand stay.
  void ClearAllMeasurementData();
  std::vector<OffsetAngleDataPair> const& MeasurementPairs() const { return m_MeasurementPairs; }

  // NaN removes a value.
  void SetManualValues(double horizontalOffset, double horizontalAngle, double verticalOffset, double verticalAngle);

  // The solution from the Y readings, on which the results are based. It can also be calculated elsewhere and set here.
  OffsetAnglePosition const& Position_Ychannel() const { return m_PositionYchannel; }
  void SetPosition_Ychannel(OffsetAnglePosition const& position);
  // From the X readings of two-axis detectors.
  std::optional<OffsetAnglePosition> const& Position_Xchannel() const { return m_PositionXchannel; }
  double STDerror_S() const { return m_StandardErrorStationary; }
  double STDerror_M() const { return m_StandardErrorMovable; }

  bool LiveCompensationAvailable() const { return m_Live.LiveCompensationAvailable(); }
  // Throws std::logic_error while no live method is set.
  LiveRecord SetLiveValue(OffsetAngleDataPair const& pair);
  // Keeps the last live value as an adjustment and ends the live method.
  void FinalizeLiveAdjustment();
  void ClearAllAdjustmentData() { m_Live.ClearAllAdjustmentData(); }

  struct LiveResult {
    OffsetAngleOperations Values;
    bool HasDrX;  // the readings of two-axis detectors were compared with the model
  };
  // The result that a live reading would give. Changes nothing.
  LiveResult GetCurrentOffsetAngle(OffsetAngleDataPair const& pair) const;

  Kavrel::Orvo::PSDOffset const& PSDOffset() const { return m_PSDOffset; }
  void SetPSDOffset(Kavrel::Orvo::PSDOffset const& offset) { m_PSDOffset = offset; }
  // Takes the offset from the newer half of the readings that were collected before a live adjustment.
  void SyncPSDOffset(std::span<OffsetAngleDataPair const> pairs);

 private:
  void Solve();
  void SolveYchannel();
  void SolveXchannel();
  bool HasLiveResult() const { return UseAdjustedResult && LiveCompensationAvailable(); }
  double AngleOf(OffsetAnglePosition const& position, Direction direction) const;
  double OffsetOf(OffsetAnglePosition const& position, Direction direction, double angle) const;

  std::vector<OffsetAngleDataPair> m_MeasurementPairs;
  OffsetAngleOperations m_ManualValues{NAN};
  bool m_HasPositionYchannel = false;
  OffsetAnglePosition m_PositionYchannel;
  std::optional<OffsetAnglePosition> m_PositionXchannel;
  double m_StandardErrorStationary = NAN;
  double m_StandardErrorMovable = NAN;
  OffsetAngleLive m_Live{m_PositionYchannel};
  Kavrel::Orvo::PSDOffset m_PSDOffset;
};

}  // namespace Kavrel::Orvo

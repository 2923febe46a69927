#pragma once

#include "calculations/straightness/StraightnessMeasurementRecord.h"
#include "calculations/straightness/StraightnessReferenceHandler.h"
#include "calculations/straightness/StraightnessTolerance.h"

namespace Kavrel::Orvo {

// A measurement point at a distance along the line. Its reference line and tolerance come with the row it is added
// to; until then all that needs them fails.
class StraightnessMeasurementPointBase : public IStraightnessPoint {
 public:
  explicit StraightnessMeasurementPointBase(double distance, QString name = {})
      : m_Distance(distance), m_Name(std::move(name)) {}

  QUuid Id;
  QString Name() const override { return m_Name; }
  double Distance() const override { return m_Distance; }
  QString const& TimeStamp() const { return m_TimeStamp; }
  std::vector<StraightnessReading> const& MeasurementRecords() const { return m_MeasurementRecords; }
  // An empty point keeps a position in the row and has no values.
  virtual bool IsEmptyPoint() const { return false; }

  double VerticalRawValue() const override { return m_VerticalRawValue; }
  double HorizontalRawValue() const override { return m_HorizontalRawValue; }
  Event<> RawValuesChanged;

  double VerticalValueReferenced() const override;
  double HorizontalValueReferenced() const override;
  bool IsReferencePoint() const override { return References().IsReferencePoint(*this); }
  void SetIsReferencePoint(bool value) override;
  double HorizontalReferenceOffset() const override;
  void SetHorizontalReferenceOffset(double value) override;
  double VerticalReferenceOffset() const override;
  void SetVerticalReferenceOffset(double value) override;

  ToleranceResult CheckVerticalTolerances() const;
  ToleranceResult CheckHorizontalTolerances() const;

 protected:
  // Without them the referenced value is 0.
  virtual bool HasVerticalValues() const { return true; }
  virtual bool HasHorizontalValues() const { return true; }

  void SetVerticalRawValue(double value);
  void SetHorizontalRawValue(double value);
  // Stamps the point with the current time.
  void StampNow();

  // Replaces the held reading; either may be null.
  void ReplaceRecord(StraightnessReading& place, StraightnessReading reading);

  QString m_TimeStamp;
  std::vector<StraightnessReading> m_MeasurementRecords;

 private:
  friend class StraightnessMeasurementPoints;

  StraightnessReferenceHandler& References() const;

  double m_Distance;
  QString m_Name;
  double m_VerticalRawValue = 0;
  double m_HorizontalRawValue = 0;
  double m_HorizontalReferenceOffset = 0;
  double m_VerticalReferenceOffset = 0;
  std::shared_ptr<StraightnessReferenceHandler> m_References;
  std::shared_ptr<StraightnessTolerance> m_Tolerance;
};

class StraightnessMeasurementPointEmpty : public StraightnessMeasurementPointBase {
 public:
  using StraightnessMeasurementPointBase::StraightnessMeasurementPointBase;
  bool IsEmptyPoint() const override { return true; }
};

// A point with one reading; of several the latest counts.
class StraightnessMeasurementPointSingle : public StraightnessMeasurementPointBase {
 public:
  explicit StraightnessMeasurementPointSingle(double distance) : StraightnessMeasurementPointBase(distance) {}
  StraightnessMeasurementPointSingle(double distance, double vertical, double horizontal);
  StraightnessMeasurementPointSingle(double distance, StraightnessReading const& reading);

  void AddMeasurementRecord(StraightnessReading const& reading);
  // Rotation of the detector, degrees.
  double Angle() const { return m_Angle; }

 private:
  double m_Angle = 0;
};

enum class MultiPointLiveMode { NotLive, LiveHorizontal, LiveVertical, LiveHorizontalVertical };
// By the live readings that a point holds.
MultiPointLiveMode LiveModeOf(StraightnessReading const& horizontal, StraightnessReading const& vertical);

// Points that are measured at several rotation angles and can follow a movement from new readings at one of them.
class IStraightnessMeasurementPointMulti {
 public:
  virtual ~IStraightnessMeasurementPointMulti() = default;

  virtual bool HasValues() const = 0;
  virtual MultiPointLiveMode LiveMode() const = 0;
  // A new reading at that position of the clock.
  virtual void SetLiveAt3(StraightnessReading const& reading) = 0;
  virtual void SetLiveAt6(StraightnessReading const& reading) = 0;
  virtual void SetLiveAt9(StraightnessReading const& reading) = 0;
  virtual void SetLiveAt12(StraightnessReading const& reading) = 0;
  virtual StraightnessReading GetHorizontalLiveRecord() const = 0;
  virtual StraightnessReading GetVerticalLiveRecord() const = 0;
  // Back to the measured position.
  virtual void ClearLive() = 0;
  virtual void ClearAll() = 0;
};

}  // namespace Kavrel::Orvo

#pragma once

#include "devices/services/devices/LaserSettingsService.h"
#include "persistence/document/LaserCalibration.h"
#include "persistence/document/MachinePart.h"

namespace Kavrel::Orvo {

// One reading at a point of a straightness or bore-centre measurement.
struct StraightnessMeasurementPointValueSO {
  QUuid Id;
  double V = 0, H = 0;
  QDateTime Timestamp;
  double Inclinometer = 0;
};
void DescribeXml(XmlTable<StraightnessMeasurementPointValueSO>& xml);

struct StraightnessMeasurementPointSO {
  QUuid Id;
  double Distance = 0;  // along the measured line; NaN while unknown
  QString Name;
  std::vector<StraightnessMeasurementPointValueSO> Values;
  bool IsEarlier = false;  // the laser may have been moved since; means nothing in bore center

  bool IsMeasured() const { return !Values.empty(); }
  void AddValue(QUuid const& id, double v, double h, QDateTime const& timestamp, double inclinometer) {
    Values.push_back({id, v, h, timestamp, inclinometer});
  }
  // The first reading of that identity, if any.
  void RemoveValue(QUuid const& id);
  // Below, at or above 0, for sorting. Points without a distance come last.
  int CompareDistance(StraightnessMeasurementPointSO const& other) const;
};
void DescribeXml(XmlTable<StraightnessMeasurementPointSO>& xml);

struct ToleranceInterval {
  double Max = 0, Min = 0;
};
void DescribeXml(XmlTable<ToleranceInterval>& xml);

// The allowed deviations, in each direction that has an interval.
struct StraightnessToleranceSO {
  using Limits = std::optional<ToleranceInterval>;

  virtual ~StraightnessToleranceSO() = default;

  Limits const& Vertical() const { return m_Vertical; }
  Limits const& Horizontal() const { return m_Horizontal; }
  virtual void SetVertical(Limits const& limits) { m_Vertical = limits; }
  virtual void SetHorizontal(Limits const& limits) { m_Horizontal = limits; }

  QString Name;

 private:
  Limits m_Vertical, m_Horizontal;
};
// The built-in entry for no tolerance. Its name and intervals stay empty.
struct NoStraightnessToleranceSO : StraightnessToleranceSO {
  void SetVertical(Limits const&) override { Refuse(); }
  void SetHorizontal(Limits const&) override { Refuse(); }

 private:
  [[noreturn]] static void Refuse() {
    throw std::invalid_argument("Setting values on the default straightness tolerance is not allowed");
  }
};
void DescribeXml(XmlTable<StraightnessToleranceSO>& xml);
void DescribeXml(XmlTable<NoStraightnessToleranceSO>& xml);
void DescribeXml(XmlTypes<StraightnessToleranceSO>& types);

// How a straightness result is referenced.
enum class RefMode { Raw, BestFitZero, RefPoint, BestFitPositive, BestFitNegative, BestFitAverage };

// Straightness and bore centre.
struct StraightnessPart : MachinePart, LaserSettings {
  static std::shared_ptr<StraightnessPart> CreateNew() { return std::make_shared<StraightnessPart>(); }
  void BecomeCopy() override;
  void Unlock() override;
  // If not, the laser was moved since: nobody leaves it where it is for so long.
  bool HasValueOfLastDay() const;

  std::optional<DetectorInfo> M;
  std::optional<DetectorInfo> Laser;
  std::optional<Orvo::LaserCalibration> LaserCalibration;
  std::vector<StraightnessMeasurementPointSO> Points;
  Orvo::RefMode RefMode = Orvo::RefMode::Raw;
  std::vector<QUuid> RefPoints;
  std::shared_ptr<StraightnessToleranceSO> Tolerance;
  std::map<std::int32_t, double> OffsetX, OffsetY;  // the detectors' zero offsets by serial number; not in older files
};
void DescribeXml(XmlTable<StraightnessPart>& xml);

}  // namespace Kavrel::Orvo

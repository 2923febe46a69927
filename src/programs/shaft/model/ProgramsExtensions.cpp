#include "programs/shaft/model/ProgramsExtensions.h"

#include "devices/bus/messages/PropertyNames.h"
#include "devices/demo/DemoInterface.h"
#include "persistence/datapoints/DataPoint.h"

namespace Kavrel::Orvo::Shaft {

bool IsDemo(DetectorValue const& value) {
  return std::ranges::count(DemoInterface::DemoDetectorSerials, value.SerialNumber) > 0;
}

std::optional<DetectorValuePair> DataPointToDetectorValuePair(DataPoint const& point) {
  if (point.Samples.size() != 2) return {};
  DetectorValuePair pair;
  pair.Unit1value = DataSampleToDetectorValue(point.Samples[0], UnitType::M);
  pair.Unit2value = DataSampleToDetectorValue(point.Samples[1], UnitType::S);
  pair.TimeStamp = point.When;
  if (!point.Tag.isEmpty()) {
    bool isNumber = false;
    pair.Index = point.Tag.toInt(&isNumber);
    if (!isNumber) throw std::invalid_argument("The tag of a data point is not an integer");
  }
  return pair;
}

DetectorValue DataSampleToDetectorValue(DataSample const& sample, UnitType type) {
  auto const* const stored = sample.Detector.StaticProperties.Get(Property::PsdFixtureOffset);
  auto const* const fixtureOffset = stored ? std::get_if<double>(&stored->Value()) : nullptr;
  return {.X = static_cast<float>(sample.Value(Property::Psd0X)),
          .Y = static_cast<float>(sample.Value(Property::Psd0Y)),
          .Incl = static_cast<float>(sample.Value(Property::IncXY)),
          .Type = type,
          .SerialNumber = sample.Detector.SerialNumber,
          .PsdFixtureOffset = fixtureOffset ? *fixtureOffset : NAN,
          .Temperature = sample.Value(Property::Temperature),
          .EMTY = sample.Detector.EMTY};
}

DataPoint DetectorValuePairToDataPoint(DetectorValuePair const& pair, std::vector<DetectorInfo> const& detectors) {
  DataPoint point;
  if (pair.TimeStamp) point.When = *pair.TimeStamp;
  if (pair.Index) point.Tag = QString::number(*pair.Index);
  for (DetectorValue const* const value : {&pair.MUnit(), &pair.SUnit()}) {
    auto const known = std::ranges::find(detectors, value->SerialNumber, &DetectorInfo::SerialNumber);
    point.Samples.push_back({known != detectors.end() ? *known : CreateNewDetectorInfo(*value),
                             {{Property::Psd0X, value->X},
                              {Property::Psd0Y, value->Y},
                              {Property::IncXY, value->Incl},
                              {Property::Temperature, value->Temperature}}});
  }
  return point;
}

DetectorInfo CreateNewDetectorInfo(DetectorValue const& value) {
  DetectorInfo info{value.SerialNumber, value.EMTY};
  info.DynamicProperties = {Property::Psd0Y, Property::Psd0X, Property::IncXY, Property::Temperature};
  info.StaticProperties.Set(Property::PsdFixtureOffset, value.PsdFixtureOffset);
  return info;
}

OffsetAnglePosition DetectorValuePairToOffsetAnglePosition(DetectorValuePair const& pair) {
  return {{-pair.SUnit().X, pair.SUnit().Y}, {pair.MUnit().X, pair.MUnit().Y}};
}

OffsetAngleDataPair DetectorValuePairToOffsetAngleDataPair(DetectorValuePair const& pair, double inclOffset) {
  if (&pair.SUnit() == &pair.MUnit()) return {};
  auto const point = [inclOffset](DetectorValue const& value) {
    return OffsetAngleDataPoint{value.Incl - inclOffset, value.X, value.Y};
  };
  return {0, point(pair.SUnit()), point(pair.MUnit())};
}

LiveRecord DetectorValuePairToLiveRecord(DetectorValuePair const& pair) {
  return {DetectorValuePairToOffsetAngleDataPair(pair, 0), pair.LiveMethod, {}};
}

}  // namespace Kavrel::Orvo::Shaft

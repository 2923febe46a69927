#pragma once

#include <optional>

#include "persistence/document/DetectorValuePair.h"

namespace Kavrel::Orvo {
struct DataPoint;
struct DataSample;
struct DetectorInfo;
}  // namespace Kavrel::Orvo

// Conversions of reading pairs.
namespace Kavrel::Orvo::Shaft {

// The reading comes from a demo device.
bool IsDemo(DetectorValue const& value);

// Empty unless the point has exactly two samples, M first. Throws std::invalid_argument for a tag that is neither empty
// nor an integer.
std::optional<DetectorValuePair> DataPointToDetectorValuePair(DataPoint const& point);
DetectorValue DataSampleToDetectorValue(DataSample const& sample, UnitType type);
// A device that is in `detectors` keeps that description, and so its columns.
DataPoint DetectorValuePairToDataPoint(DetectorValuePair const& pair, std::vector<DetectorInfo> const& detectors);
DetectorInfo CreateNewDetectorInfo(DetectorValue const& value);

OffsetAnglePosition DetectorValuePairToOffsetAnglePosition(DetectorValuePair const& pair);
// The offset, in degrees, is subtracted from both inclinations. All NaN when the first reading is neither S nor M.
OffsetAngleDataPair DetectorValuePairToOffsetAngleDataPair(DetectorValuePair const& pair, double inclOffset);
LiveRecord DetectorValuePairToLiveRecord(DetectorValuePair const& pair);

}  // namespace Kavrel::Orvo::Shaft

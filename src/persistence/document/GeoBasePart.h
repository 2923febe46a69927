#pragma once

#include "persistence/document/MachinePart.h"

namespace Kavrel::Orvo {

enum class FoundationType { FlatTable, Beams, Rails };
// How the points of a grid are named.
enum class NamingConvention { ABNumbers, XYNumbers, Alphabet };

// Where a reference point is in the grid.
struct ReferencePointIndices {
  int RefPointX = 0;
  int RefPointY = 0;
};
void DescribeXml(XmlTable<ReferencePointIndices>& xml);

// A measured object.
struct IEntitySO {
  virtual ~IEntitySO() = default;
};
void DescribeXml(XmlTypes<IEntitySO>& types);

struct CartesianEntitySO : IEntitySO {
  std::vector<double> XDeltas, YDeltas;  // spacings of the grid lines
  Orvo::FoundationType FoundationType = Orvo::FoundationType::FlatTable;
  std::vector<ReferencePointIndices> ReferencePointsGridCoordinates;
  bool ShowInputFields = false;
  Orvo::NamingConvention NamingConvention = Orvo::NamingConvention::ABNumbers;
};
void DescribeXml(XmlTable<CartesianEntitySO>& xml);

struct PolarEntitySO : IEntitySO {};
void DescribeXml(XmlTable<PolarEntitySO>& xml);

struct GeoMeasurementPointSO {
  double MeasuredVValue = 0;
  int Tag = 0;
  bool IsEarlier = false;  // the laser may have been moved since, and other points were measured again
};
void DescribeXml(XmlTable<GeoMeasurementPointSO>& xml);

// What one device measured along a line.
struct GeoSectionSO {
  int Tag = 0;
  std::vector<GeoMeasurementPointSO> Points;
  std::int32_t SerialNumber = 0;
  double Offset = 0;
  std::int32_t LaserSerialNumber = 0;  // of the device that made the beam; 0 in older files
};
void DescribeXml(XmlTable<GeoSectionSO>& xml);

struct GeoDetector {
  std::int32_t SerialNumber = 0;
  LaserType Type = LaserType::Line;
};
void DescribeXml(XmlTable<GeoDetector>& xml);

enum class FlatnessReferenceMode {
  CustomRef,
  BestReferenceGlobal,
  BestReferenceNegative,
  BestFitZero,
  BestFitNegative,
  BestFitPositive,
  Raw,
};

// Flatness and twist.
struct GeoBasePart : MachinePart {
  static std::shared_ptr<GeoBasePart> CreateNew() { return std::make_shared<GeoBasePart>(); }
  void RemoveMeasuredData(AttachmentMap&) override;
  void Unlock() override;

  std::vector<std::shared_ptr<IEntitySO>> Entities;
  std::vector<GeoSectionSO> Sections;
  std::vector<GeoDetector> GeoDetectors;
  FlatnessReferenceMode ReferenceMode = FlatnessReferenceMode::CustomRef;
  std::map<QString, bool> ApplicationConfiguration;  // optional features of the program, by name
};
void DescribeXml(XmlTable<GeoBasePart>& xml);

}  // namespace Kavrel::Orvo

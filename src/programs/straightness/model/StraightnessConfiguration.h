#pragma once

#include "configuration/ConfigManager.h"
#include "persistence/document/StraightnessPart.h"

namespace Kavrel::Orvo::Straightness {

// A tolerance is shared by the list and the measurement, so it is never changed once it is in one of them.
using TolerancePtr = std::shared_ptr<StraightnessToleranceSO>;

// What the program keeps from one measurement to the next.
struct StraightnessConfiguration {
  std::optional<DetectorInfo> LastUsedLaser, LastUsedDetector;
  QString LastUsedToleranceName;
  std::vector<TolerancePtr> Tolerances;  // without the built-in entry
};
void DescribeXml(XmlTable<StraightnessConfiguration>& xml);

class StraightnessConfigurationManager {
 public:
  static constexpr char const* StraightnessConfigurationDataTag = "straightness.configuration";

  explicit StraightnessConfigurationManager(ConfigManager& config);
  void Save();

  StraightnessConfiguration Current;

 private:
  ConfigManager& m_Config;
};

}  // namespace Kavrel::Orvo::Straightness

#include "programs/straightness/model/StraightnessConfiguration.h"

namespace Kavrel::Orvo::Straightness {

void DescribeXml(XmlTable<StraightnessConfiguration>& xml) {
  using Self = StraightnessConfiguration;
  QString const info = "Kavrel.Orvo.Serialization.DetectorInfo";
  xml.Element("LastUsedLaser", &Self::LastUsedLaser).RealType(info).Optional();
  xml.Element("LastUsedDetector", &Self::LastUsedDetector).RealType(info).Optional();
  xml.Element("LastUsedToleranceName", &Self::LastUsedToleranceName).Optional();
  xml.List("Tolerances", &Self::Tolerances, "IStraightnessTolerance").Optional();
}

StraightnessConfigurationManager::StraightnessConfigurationManager(ConfigManager& config)
    : Current(config.LoadConfig<StraightnessConfiguration>(StraightnessConfigurationDataTag)), m_Config(config) {
  std::erase(Current.Tolerances, nullptr);
}

void StraightnessConfigurationManager::Save() { m_Config.SaveConfig(StraightnessConfigurationDataTag, Current); }

}  // namespace Kavrel::Orvo::Straightness

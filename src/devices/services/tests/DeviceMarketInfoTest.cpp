#include "devices/services/devices/DeviceMarketInfo.h"

#include <gtest/gtest.h>

#include "devices/bus/catalogue/DetectorDatabase.h"
#include "devices/bus/catalogue/DetectorTypes.h"
#include "testing/TestData.h"

using namespace Kavrel::Orvo;

namespace {

TEST(DeviceMarketInfo, NamesEveryDeviceOfTheCatalogue) {
  Lexicon const lexicon(AssetsFolder() + "/texts", "en-us");
  for (auto const& meta : DetectorDatabase::DetectorMetaInfo()) {
    for (auto const& [isDemo, isTest] : {std::pair(false, false), std::pair(true, false), std::pair(false, true)}) {
      auto const name = DeviceMarketInfo::GetDeviceProductName(meta.Type, isDemo, isTest, lexicon);
      EXPECT_FALSE(name.startsWith('<') || name.startsWith("UNKNOWN")) << name.toStdString();
    }
  }
  EXPECT_EQ(DeviceMarketInfo::GetDeviceProductName(DetectorTypes::OrvoGar_M, true, true, lexicon), "OrvoGar M (demo)");
  EXPECT_EQ(DeviceMarketInfo::GetDeviceProductName(DetectorTypes::Dorian, false, false, lexicon),
            "UNKNOWN NAME: Dorian");
}

}  // namespace

#include "persistence/ShaftToleranceStore.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "calculations/tolerances/SimpleShaftToleranceManager.h"

namespace Kavrel::Orvo {
namespace {

TEST(ShaftToleranceStore, UserTablesOutliveTheProgram) {
  QTemporaryDir folder;
  ConfigManager config(folder.path());
  ShaftToleranceStore store(config);
  SimpleShaftToleranceManager manager(store);
  manager.SetCouplingType(TrainItemType::ShortFlex);
  manager.AddToleranceTable("Pumps", {{"Pumps", {{0.1, 0.05}}, {{0.001, 0.0005}}}}, UnitSystem::Metric);

  config.ClearCache();
  EXPECT_EQ(SimpleShaftToleranceManager(store).ToleranceTableNames().back(), "Pumps");
}

}  // namespace
}  // namespace Kavrel::Orvo

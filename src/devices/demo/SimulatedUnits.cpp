/*
 * Creates the simulated devices with their fixed serial numbers and returns them in one vector
 * that owns them. Detectors that measure each other are linked by plain pointers, so both halves
 * of a pair must live equally long. Demo devices use the demo settings and test devices the test
 * settings; devices such as the level keep a reference to theirs, so the settings must outlive the
 * vector.
 */
#include "devices/demo/SimulatedUnits.h"

#include "devices/demo/DemoDetectors.h"
#include "devices/demo/SimulatedFunctionDevice.h"
#include "devices/demo/TestDetectors.h"

namespace Kavrel::Orvo {
namespace {

// The movement of a stationary and of a movable detector.
template <class Detector>
std::unique_ptr<Detector> Stationary(std::int32_t serial, DemoSettings const& settings) {
  auto unit = std::make_unique<Detector>(serial, UnitType::S, settings);
  unit->SetPsdNoiseStd(0.001);
  unit->PsdXVariation = {3.75, 1.1, 2.2, 0.3};
  unit->PsdYVariation = {3.25, 2.1, -3.2, 0.2};
  return unit;
}

template <class Detector>
std::unique_ptr<Detector> Movable(std::int32_t serial, UnitType type, DemoSettings const& settings) {
  auto unit = std::make_unique<Detector>(serial, type, settings);
  // Three times the noise of the stationary detector.
  unit->SetPsdNoiseStd(0.003);
  unit->InclinometerPositiveDirection = false;
  unit->PsdXVariation = {4.25, -3.7, 1.5, 0.3};
  unit->PsdYVariation = {2.75, -1.8, -3.8, 0.5};
  return unit;
}

}  // namespace

std::vector<std::unique_ptr<ISimulatedDevice>> MakeSimulatedUnits(DemoSettings& settings, TestSettings* testSettings) {
  using enum UnitType;
  std::vector<std::unique_ptr<ISimulatedDevice>> units;
  auto const add = [&units](std::unique_ptr<ISimulatedDevice> unit) { units.push_back(std::move(unit)); };
  // Each measures the laser of the other.
  auto const addPair = [&add](std::unique_ptr<ISimulatedDetector> s, std::unique_ptr<ISimulatedDetector> m) {
    // The pointers are set before the units are moved into the vector. They stay valid afterwards,
    // because moving a unique_ptr does not move the object it owns.
    s->Partner = m.get();
    m->Partner = s.get();
    add(std::move(s));
    add(std::move(m));
  };

  addPair(Stationary<DemoOrvoHol>(11111, settings), Movable<DemoOrvoHol>(22222, M, settings));
  addPair(Stationary<DemoOrvoCuv>(33333, settings), Movable<DemoOrvoCuv>(44444, M, settings));
  add(std::make_unique<DemoOrvoKat>(17181, settings));
  add(std::make_unique<DemoOrvoMek>(31415, settings));
  add(std::make_unique<SimulatedLevel>(999999, settings, false));
  add(std::make_unique<SimulatedLaser>(999992, settings, false));
  // It moves like the movable half of a pair but has no partner.
  add(Movable<DemoOrvoNim>(999994, D, settings));
  // Without test settings the list ends here, so the references taken below are never made from a
  // null pointer.
  if (!testSettings) return units;

  addPair(std::make_unique<TestOrvoHol>(55555, S, *testSettings),
          std::make_unique<TestOrvoHol>(66666, M, *testSettings));
  addPair(std::make_unique<TestOrvoBax>(777771, S, *testSettings),
          std::make_unique<TestOrvoBax>(888881, M, *testSettings));
  addPair(std::make_unique<TestOrvoCuv>(77777, S, *testSettings),
          std::make_unique<TestOrvoCuv>(88888, M, *testSettings));
  add(std::make_unique<TestOrvoKat>(121212, *testSettings));
  // Test devices have serial numbers of their own, so they can be told from their demo
  // counterparts in the same list.
  add(std::make_unique<SimulatedLevel>(999991, *testSettings, true));
  add(std::make_unique<SimulatedLaser>(999993, *testSettings, true));
  add(std::make_unique<TestOrvoNim>(999995, D, *testSettings));
  return units;
}

}  // namespace Kavrel::Orvo

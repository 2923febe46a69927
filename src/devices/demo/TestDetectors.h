/*
 * Detectors whose readings are set by hand in the test settings. TestOrvoHol reads the settings
 * anew at each call and chooses between the M and the S values by the type in its identity. The
 * classes derived from it mainly hand another identity to its protected constructor; the one for
 * belts also has its own PSD count and PSDY.
 */
#pragma once

#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/demo/DemoSettings.h"
#include "devices/demo/ISimulatedDevice.h"

namespace Kavrel::Orvo {

// A detector for a laser point that shows exactly what the test settings hold for its kind.
class TestOrvoHol : public ISimulatedDetector {
 public:
  TestOrvoHol(std::int32_t serial, UnitType type, TestSettings const& settings)
      : TestOrvoHol({serial, type, LaserType::PointDualAxis,
                     type == UnitType::M ? DetectorTypes::OrvoHol_M : DetectorTypes::OrvoHol_S, true},
                    settings) {}

  double BatteryPercentage() const override {
    return IsM() ? m_Settings.MBatteryPercentage : m_Settings.SBatteryPercentage;
  }
  double Temperature() const override { return IsM() ? m_Settings.MTemperature : m_Settings.STemperature; }
  double PSDX(int psd) override;
  double PSDY(int psd) override;
  double INXY() override { return IsM() ? m_Settings.MInclinometer : m_Settings.SInclinometer; }

 protected:
  // Lets a derived class choose its laser and detector type, which the public constructor fixes.
  TestOrvoHol(DeviceIdentity const& identity, TestSettings const& settings)
      : ISimulatedDetector(identity), m_Settings(settings) {}

  // A reference, so a changed setting shows at the next reading; the settings must outlive the
  // detector.
  TestSettings const& m_Settings;

 private:
  // Any type other than M takes the S values. The D and Pulvo detectors below thus show the
  // battery, temperature and inclinometer of S.
  bool IsM() const { return Identity.Type == UnitType::M; }
};

// For a laser plane: there is no X.
class TestOrvoBax : public TestOrvoHol {
 public:
  TestOrvoBax(std::int32_t serial, UnitType type, TestSettings const& settings)
      : TestOrvoHol({serial, type, LaserType::Line,
                     type == UnitType::M ? DetectorTypes::OrvoBax_LM_M_18 : DetectorTypes::OrvoBax_LM_S_18, true},
                    settings) {}
};

class TestOrvoCuv : public TestOrvoHol {
 public:
  TestOrvoCuv(std::int32_t serial, UnitType type, TestSettings const& settings)
      : TestOrvoHol({serial, type, LaserType::Line,
                     type == UnitType::M ? DetectorTypes::OrvoCuv_LM_M_28 : DetectorTypes::OrvoCuv_LM_S_28, true},
                    settings) {}
};

class TestOrvoNim : public TestOrvoHol {
 public:
  // One detector type serves whatever unit type is passed.
  TestOrvoNim(std::int32_t serial, UnitType type, TestSettings const& settings)
      : TestOrvoHol({serial, type, LaserType::PointDualAxis, DetectorTypes::OrvoNim, true}, settings) {}
};

// For belts, with three PSDs. The laser always hits them.
class TestOrvoKat : public TestOrvoHol {
 public:
  TestOrvoKat(std::int32_t serial, TestSettings const& settings)
      : TestOrvoHol({serial, UnitType::Pulvo, LaserType::Line, DetectorTypes::Orvo_Pulvo, true}, settings) {}

  int PsdCount() const override { return 3; }
  double PSDY(int psd) override;
};

}  // namespace Kavrel::Orvo

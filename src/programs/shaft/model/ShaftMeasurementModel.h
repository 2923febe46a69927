#pragma once

#include "platform/SleepTime.h"
#include "programs/shaft/model/ShaftSimulationModel.h"
#include "programs/shaft/model/measuring/ShaftLiveHandler.h"
#include "programs/shaft/model/measuring/ShaftMeasurementInstanceHandler.h"
#include "programs/shaft/model/measuring/ShaftSoftfootMeasurementModel.h"

namespace Kavrel::Orvo::Shaft {

// The measuring core of the shaft program: takes measurements, adjusts live, simulates, and holds the result that the
// pages and the scene show.
class ShaftMeasurementModel : public ShaftSoftfootMeasurementModel {
  Q_OBJECT

 public:
  ShaftMeasurementModel(Orvo::DeviceManager& deviceManager, ShaftDataModel& dataModel, FrameLoop const& frames);

  ShaftDataModel& DataModel;
  ShaftLiveHandler LiveHandler;
  ShaftMeasurementInstanceHandler InstanceHandler;
  Shaft::ShaftSimulationModel ShaftSimulationModel;

  // Null until a page sets it.
  std::shared_ptr<ShaftCalcContext> const& GlobalResult() const { return m_GlobalResult; }
  void SetGlobalResult(std::shared_ptr<ShaftCalcContext> value);
  Event<> GlobalResultChanged;
  // Also for a context whose values have changed.
  void FireGlobalResultChanged();

  // For a vertical machine: the shim under each flange bolt, in mm. Calculated at each call. After SetAsShimmed those
  // that were put in.
  std::vector<double> VerticalShims() const;
  // In mm. Without tolerances, a machine that needs no thicker shim counts as aligned.
  static constexpr double ThinnestShim = 0.03;

  // After so many seconds without readings, a detector may have been taken off; a weak radio link is silent for less.
  static constexpr double MinAbsence = 20;

  // A property of the S or M detector has changed.
  Event<NotifyPropertyChangedBase&, QLatin1StringView> DetectorPropertyChanged;

 protected:
  void OnDetectorPropertyChanged(NotifyPropertyChangedBase& detector, QLatin1StringView name) override {
    DetectorPropertyChanged(detector, name);
  }

 private:
  // A measurement is begun in which nothing but a long loss of the beams shows that S and M were exchanged: its values
  // are taken at any angles, or on a vertical machine. Uncoupled shafts lose the beams whenever one of them is turned.
  bool IsBetweenPoints() const;

  std::shared_ptr<ShaftCalcContext> m_GlobalResult;
  TimeBetween m_BothThere;
  Subscription m_Absences;
};

}  // namespace Kavrel::Orvo::Shaft

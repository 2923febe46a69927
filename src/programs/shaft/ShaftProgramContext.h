#pragma once

#include <QString>

#include "platform/Event.h"
#include "programs/shaft/model/ShaftFSMEvent.h"
#include "programs/shaft/model/ShaftSuperState.h"

namespace Kavrel::Orvo {
struct ApplicationServices;
class DetectorPairVM;
class FilterSelectionVM;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Shaft {

class ShaftDataModel;
class ShaftMeasurementModel;
class ShaftSceneFSM;

// What the pages use of the program.
class IShaftProgram {
 public:
  virtual void SendEvent(ShaftFSMEvent event) = 0;
  virtual void SendEvent(ShaftFSMEvent event, int argument) = 0;
  // To measure with the units, also what was entered by hand. The step in the title area shows such an entry.
  virtual void SendToMeasure() = 0;
  // The distance field with this key got the focus.
  virtual void EnterDistance(QString const& key) = 0;
  // Sets the manual's bookmark again, after the page changed its table or method.
  virtual void UpdateHelpContext(ShaftSuperState state) = 0;

  virtual bool GapAvailable() const = 0;
  virtual bool ShowGapVisibile() const = 0;
  virtual bool AdjustmentGuideIsAvailable() const = 0;
  virtual bool AdjustmentGuideIsEnabled() const = 0;
  // Raised when GapAvailable or AdjustmentGuideIsEnabled may have changed.
  Event<> AvailabilityChanged;

  // Shows the dialog that checks a train coupling's distances before it is adjusted.
  virtual void OpenAdjustCoupling() = 0;
  virtual bool AdjustCouplingActive() const = 0;
  Event<> OnAdjustCouplingClose;

 protected:
  ~IShaftProgram() = default;
};

// What the pages work with. The program owns all of it, and it outlives the pages.
struct ShaftProgramContext {
  ApplicationServices const& Services;
  IShaftProgram& Program;
  ShaftDataModel& DataModel;
  ShaftMeasurementModel& MeasurementModel;
  ShaftSceneFSM& Scene;
  // The laser targets of S and M. The page that shows them calls Setup and TearDown.
  DetectorPairVM& DetectorVM;
  FilterSelectionVM& FilterSelection;
};

}  // namespace Kavrel::Orvo::Shaft

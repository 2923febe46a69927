#pragma once

#include <QFlags>
#include <memory>

#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo::Shaft {

class ShaftCalcContext;

// What fills the result or adjust page. The numbers are those of the stored ResultViewTypes.
enum class TableTypes { Graph, Machine, Coupling, Train };

// What has changed, so that a page updates only the parts that show it.
enum class ViewUpdateFlag {
  FeetValues = 1,
  CouplingResult = 2,
  ViewMode = 4,
  MainView = 8,
  DataModel = 16,
  CouplingSelection = 32,
  LockedFeet = 64,
  Everything = -1,
};
Q_DECLARE_FLAGS(ViewUpdateFlags, ViewUpdateFlag)
constexpr ViewUpdateFlags operator|(ViewUpdateFlag a, ViewUpdateFlag b) { return ViewUpdateFlags(a) | b; }

// A part of the result page, the adjust page or the adjustment guide: coupling bar, foot fields, graph or table.
class IResultAdjustSubVM {
 public:
  virtual ~IResultAdjustSubVM() = default;

  virtual void SetConfig(bool isVerticalProgram, bool isMirrored) = 0;
  virtual void SetViewMode(ViewMode viewMode) = 0;
  // The index of the first machine (or coupling) in view, and the number of machines.
  virtual void SetVisibilityAndZoom(int firstItem, int itemCount) = 0;
  // The index of the selected coupling.
  virtual void SetActiveItem(int selected) = 0;
  virtual void SetContext(std::shared_ptr<ShaftCalcContext> ctx) = 0;
};

}  // namespace Kavrel::Orvo::Shaft

#include "programs/shaft/ShaftBookmarks.h"

#include <array>

#include "programs/shaft/model/MethodFacts.h"

namespace Kavrel::Orvo::Shaft {
namespace {

// In the order of ShaftAppMode.
QString ByMode(ShaftAppMode mode, char const* horizontal, char const* vertical, char const* train, char const* cardan) {
  return std::array{horizontal, vertical, train, cardan}.at(static_cast<std::size_t>(mode));
}

QString MeasureBookmark(ShaftAppMode mode, MethodBookmarks const& method) {
  return ByMode(mode, method.Horizontal, "VERT_MEASURE", method.Train, method.Cardan);
}

QString ResultBookmark(ShaftAppMode mode, ResultViewTypes table) {
  if (table == ResultViewTypes::Coupling) {
    return ByMode(mode, "HORIZONTAL_RESULTTABLE", "VERT_RESULT", "TRAIN_RESULT_COUPLING", "CARDAN_RESULTTABLE");
  }
  char const* const train = table == ResultViewTypes::Graph   ? "TRAIN_RESULT_GRAPH"
                            : table == ResultViewTypes::Train ? "TRAIN_RESULT_TRAIN"
                                                              : "TRAIN_RESULT";
  return ByMode(mode, "HORIZONTAL_ASFOUND", "VERT_RESULT", train, "CARDAN_RESULT");
}

}  // namespace

QString ShaftBookmark(ShaftSuperState step, ShaftAppMode mode, MeasurementMethod method, ResultViewTypes table) {
  bool const isTrain = mode == ShaftAppMode::Train;
  switch (step) {
    case ShaftSuperState::Prepare:
      return ByMode(mode, "HORIZONTAL_PREPARE", "VERT_PREPARE", "TRAIN_PREPARE", "CARDAN_PREPARE");
    case ShaftSuperState::Measure:
      return MeasureBookmark(mode, FactsOf(method).Bookmarks);
    case ShaftSuperState::Result:
      return ResultBookmark(mode, table);
    case ShaftSuperState::Adjust:
      return ByMode(mode, "HORIZONTAL_ADJUST", "VERT_ADJUST", "TRAIN_ADJUST", "CARDAN_ADJUST");
    case ShaftSuperState::Report:
      return ByMode(mode, "HORIZONTAL_REPORT", "VERT_REPORT", "TRAIN_REPORT", "CARDAN_REPORT");
    case ShaftSuperState::ThermalCompCoupling:
    case ShaftSuperState::ThermalCompMachine:
      return isTrain ? "TRAIN_THERMALCOMPENSATION" : "HORIZONTAL_THERMALCOMPENSATION";
    case ShaftSuperState::MachineChoice:
      return isTrain ? "TRAIN_MACHINESETUP" : "HORIZONTAL_MACHINESETUP";
    case ShaftSuperState::ShimView:
      return "VERT_SHIM";
    case ShaftSuperState::LockFeet:
      return "HORIZONTAL_LOCKFEET";
    case ShaftSuperState::AdjustmentGuide:
      return "ADJUSTMENT_GUIDE";
    case ShaftSuperState::Softfoot:
      break;
  }
  return {};
}

}  // namespace Kavrel::Orvo::Shaft

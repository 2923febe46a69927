#include "programs/shaft/ShaftBookmarks.h"

#include <array>

namespace Kavrel::Orvo::Shaft {
namespace {

// In the order of ShaftAppMode.
QString ByMode(ShaftAppMode mode, char const* horizontal, char const* vertical, char const* train, char const* cardan) {
  return std::array{horizontal, vertical, train, cardan}.at(static_cast<std::size_t>(mode));
}

QString MeasureBookmark(ShaftAppMode mode, MeasurementMethod method) {
  auto const by = [mode](char const* horizontal, char const* train, char const* cardan) {
    return ByMode(mode, horizontal, "VERT_MEASURE", train, cardan);
  };
  switch (method) {
    case MeasurementMethod::NineTwelveThree:
      return by("HORIZONTAL_MEASUREUSING9_12_3", "TRAIN_MEASURE_9123", "CARDAN_MEASURE9123");
    case MeasurementMethod::MultiPoint:
      return by("HORIZONTAL_MEASUREUSINGMULTI", "TRAIN_MEASURE_MULTI", "CARDAN_MEASUREMULTI");
    case MeasurementMethod::Sweep:
      return by("HORIZONTAL_MEASUREUSINGSWEEP", "TRAIN_MEASURE_SWEEP", "HORIZONTAL_MEASUREUSINGSWEEP");
    case MeasurementMethod::UncoupledSweep:
      return by("HORIZONTAL_MEASUREUSINGUNCOUPLED", "TRAIN_MEASURE_UNCOUPLED", "HORIZONTAL_MEASUREUSINGUNCOUPLED");
    case MeasurementMethod::Manual:
      return by("TRAIN_MANUALENTRY", "TRAIN_MANUALENTRY", "TRAIN_MANUALENTRY");
    default:
      return by("HORIZONTAL_MEASUREUSINGSWAYLO", "TRAIN_MEASURE_SWAYLO", "CARDAN_MEASURE_SWAYLO");
  }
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
      return MeasureBookmark(mode, method);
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

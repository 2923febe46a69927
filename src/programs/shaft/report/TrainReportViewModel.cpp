#include "programs/shaft/report/TrainReportViewModel.h"

#include "platform/EnumName.h"
#include "programs/shaft/graph/GraphResultVM.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "reports/ReportIcons.h"

namespace Kavrel::Orvo::Shaft {
namespace {

char constexpr AngleOrOffset[] = "Parameter 2 must be either Angle or Offset";

void RequireParameter(bool condition, char const* message) {
  if (!condition) throw std::invalid_argument(message);
}

int ParseTrainIndex(QString const& text, int count, char const* message) {
  bool isInteger = false;
  int const index = text.toInt(&isInteger);
  RequireParameter(isInteger && index >= 0 && index < count, message);
  return index;
}

// Whether the text is the first of two names. The numbers 0 and 1 are accepted too.
bool IsFirstChoice(QString const& text, char const* first, char const* second, char const* message) {
  bool const isFirst = text == first || text == "0";
  RequireParameter(isFirst || text == second || text == "1", message);
  return isFirst;
}

std::optional<LatePicture> ReadyPicture(QImage const& image) {
  if (image.isNull()) return {};
  return [image](std::shared_ptr<ImageResult> const& result) { result->SetImage(PictureOf(image)); };
}

}  // namespace

void TrainReportViewModel::DeclareTags(ReportTags& tags) {
  ShaftReportViewModelBase::DeclareTags(tags);
  tags.Table("TrainTable", [this] { return TrainTable(Stage::AsFound); });
  tags.Table("TrainTableAsLeft", [this] { return TrainTable(Stage::AsLeft); });
  tags.Table("TrainTableFirst", [this] { return TrainTable(Stage::First); });
  tags.Table("ThermalTable", [this] { return ThermalTable(); });
  tags.Table("ToleranceTable", [this] { return ToleranceTable(); });
  tags.Value("HasUncertain", [this] {
    return std::ranges::any_of(CalcContextAsLeft->Couplings(), &CalcContextCoupling::IsCompensated) ||
           std::ranges::any_of(CalcContextAsFound->Couplings(), &CalcContextCoupling::IsCompensated);
  });
  // "1, 3": the couplings to which that applies.
  auto const numbersOf = [this](bool (ShaftDataModel::*applies)(int) const) {
    QStringList numbers;
    for (int coupling = 0; coupling < DataModel.CouplingCount(); ++coupling) {
      if ((DataModel.*applies)(coupling)) numbers << QString::number(coupling + 1);
    }
    return numbers.join(", ");
  };
  tags.Value("OutdatedCouplings", [=] { return numbersOf(&ShaftDataModel::IsOutdated); });
  tags.Value("CouplingsBeforeSoftfoot", [=] { return numbersOf(&ShaftDataModel::IsBeforeSoftfoot); });
  tags.Value("SHOWGAP", [this] {
    return std::ranges::any_of(CalcContextAsLeft->Couplings(), [](CalcContextCoupling const& coupling) {
      return coupling.CalcResult().Result2Quantity == Quantity::Length;
    });
  });
  tags.Value("SameHeadings", [this] { return HaveSameHeadings(); });
  tags.Table("Machines", [this] { return Machines(); });
  tags.Table("DistanceTable", [this] { return DistanceTable(); });
  for (QString const prefix : {"tbl", "grp"}) {
    tags.Table(prefix + "feet_v", [this] { return SideBySideFeet(Direction::V); });
    tags.Table(prefix + "feet_h", [this] { return SideBySideFeet(Direction::H); });
  }
  DeclareFunctions(tags);
}

void TrainReportViewModel::DeclareFunctions(ReportTags& tags) {
  tags.Function("CouplingMeasurement",
                [this](QStringList const& parameters) { return CouplingMeasurement(parameters); });
  tags.Fill("Grading", [this](QStringList const& parameters) {
    RequireParameter(parameters.size() == 3, "Wrong # of parameters");
    auto const [cell, coupling] = ParseAddress(parameters, AngleOrOffset);
    return GradingColor(coupling, cell.Grade(AsLeft(coupling)));
  });
  tags.Fill("Tint", [=, this](QStringList const& parameters) {
    auto const [cell, coupling] = ParseAddress(parameters, AngleOrOffset);
    return GradingTint(coupling, cell.Grade(ResultOf(ParseStage(parameters.value(3)), coupling)));
  });
  tags.Function("GradeText", [=, this](QStringList const& parameters) {
    auto const [cell, coupling] = ParseAddress(parameters, AngleOrOffset);
    return GradeText(coupling, cell, ResultOf(ParseStage(parameters.value(3)), coupling));
  });
  tags.Function("TolImg", [this](QStringList const& parameters) {
    auto const [cell, coupling] = ParseAddress(parameters, AngleOrOffset);
    return ReadyPicture(ReportIcons::Draw(ReportIcons::TolerancePictureName(cell.Grade(AsLeft(coupling)))));
  });
  tags.Function("CImg", [this](QStringList const& parameters) {
    auto const [cell, coupling] = ParseAddress(parameters, AngleOrOffset);
    return ReadyPicture(GetReportResultBoxIcon(AsLeft(coupling), cell, coupling));
  });
  tags.Function("ResultHeader", [this](QStringList const& parameters) {
    auto const [cell, coupling] = ParseAddress(parameters, "Parameter 2 must be either Offset or Angle");
    return HeadingOf(cell, coupling);
  });
  tags.Function("HAS_M_RESULT", [this](QStringList const& parameters) {
    int const index =
        ParseTrainIndex(parameters.value(0), DataModel.MachineCount(), "Parameter 1 is an invalid machine index");
    TrainMachine const* const result = CalcContextAsLeft->Machines().at(index).Result;
    return result && !result->Feet().empty();
  });
  tags.Function("HAS_C_RESULT", [this](QStringList const& parameters) {
    return HasCouplingResult(
        ParseTrainIndex(parameters.value(0), DataModel.CouplingCount(), "Parameter 1 is an invalid coupling index"));
  });
}

TrainReportViewModel::Address TrainReportViewModel::ParseAddress(QStringList const& parameters,
                                                                 char const* typeMessage) const {
  bool const isV = IsFirstChoice(parameters.value(0), "V", "H", "Parameter 1 is not a valid ResultChannel");
  bool const isFirst = IsFirstChoice(parameters.value(1), "Offset", "Angle", typeMessage);
  return {{isV ? Direction::V : Direction::H, isFirst},
          ParseTrainIndex(parameters.value(2), DataModel.CouplingCount(), "Parameter 3 is an invalid coupling index")};
}

ShaftMeasurementResult TrainReportViewModel::ResultOf(Stage stage, int coupling) const {
  ShaftCalcContext const& context = ContextOf(stage);
  if (stage != Stage::First) return ShaftMeasurementResult(context.Couplings().at(coupling).CalcResult());
  if (!context.IsMeasuredAgain(coupling)) return ShaftMeasurementResult(CalcResult());
  return ShaftMeasurementResult(context.ResultOf(context.FullResultCouplingsList()[coupling].front()));
}

// "V,Offset,0,asfound"; a fifth parameter names a classification.
QString TrainReportViewModel::CouplingMeasurement(QStringList const& parameters) const {
  RequireParameter(parameters.size() == 4 || parameters.size() == 5, "Wrong # of parameters");
  auto const [cell, coupling] = ParseAddress(parameters, "Parameter 2 must be either Angle or Length");
  RequireParameter(EnumFromName<Classification>(parameters.value(4, "Small")).has_value(),
                   "Parameter 4 must be a valid Classification");
  Stage const stage = ParseStage(parameters.value(3));
  if (stage == Stage::AsFound && !DataModel.IsAdjusted()) return UnitAndResolutionHandler::NoValueString;
  ShaftMeasurementResult const result = ResultOf(stage, coupling);
  bool const isUnderItsHeading = ResultHeading(cell, result, coupling) == HeadingOf(cell, coupling);
  return isUnderItsHeading ? Text(cell.Value(result)) : ConvertedValueWithUnit(cell, result, coupling);
}

bool TrainReportViewModel::HaveSameHeadings() const {
  for (int coupling = 1; coupling < DataModel.CouplingCount(); ++coupling)
    for (Direction const plane : Directions)
      for (bool const isFirst : {true, false})
        if (HeadingOf({plane, isFirst}, coupling) != HeadingOf({plane, isFirst}, 0)) return false;
  return true;
}

bool TrainReportViewModel::HasCouplingResult(int coupling) const {
  TrainCoupling const* const result = CalcContextAsLeft->Couplings().at(coupling).Result;
  return result && std::ranges::none_of(Directions,
                                        [&](Direction d) { return std::isnan(result->Offset(d) + result->Angle(d)); });
}

PictureMaker TrainReportViewModel::HandleImage(QString const& imageType, int suffix) {
  if (imageType.startsWith("mres") || imageType.startsWith("msoft")) {
    bool isInteger = false;
    int const machine = imageType.section('_', 1).toInt(&isInteger);
    if (!isInteger) return {};
    return PictureIfAny(imageType.startsWith("mres") ? Pictures.MachineView(machine) : Pictures.Softfoot(machine));
  }
  bool const isV = imageType.startsWith("vertical_");
  if (imageType == "vertical_result" || imageType == "horizontal_result") {
    return PictureIfAny(Pictures.Result(isV ? Direction::V : Direction::H));
  }
  if (imageType == "vertical_graph" || imageType == "horizontal_graph") {
    return PictureIfAny(
        TrainGraphImage(CalcContextAsLeft, isV ? ViewMode::V : ViewMode::H, Context.Units, Context.Lexicon, m_Icons));
  }
  return ShaftReportViewModelBase::HandleImage(imageType, suffix);
}

}  // namespace Kavrel::Orvo::Shaft

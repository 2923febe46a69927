#include "programs/straightness/result/StraightnessReportViewModel.h"

#include "devices/services/devices/DeviceMarketInfo.h"
#include "foundation/types/ColorConstants.h"
#include "gui/plot/PlotPainter.h"
#include "programs/framework/LaserCalibrations.h"
#include "programs/straightness/common/ReferenceModesViewModel.h"
#include "programs/straightness/result/ResultSummary.h"
#include "reports/ReportTags.h"

namespace Kavrel::Orvo::Straightness {

void StraightnessReportViewModel::DeclareTags(ReportTags& tags) {
  ReportViewModelBase::DeclareTags(tags);
  DeclareDeviceTags(tags);
  DeclareToleranceTags(tags);
  tags.Value("distanceunit", [this] { return UnitText(Quantity::Length, Classification::Medium); });
  tags.Value("detectorvalueunit", [this] { return UnitText(Quantity::Length, Classification::Small); });
  tags.Value("ISCUSTOMREF", [this] { return m_Program.DataModel.RefMode() == RefMode::RefPoint; });
  tags.Value("REFERENCEMODE", [this] {
    auto const mode = std::ranges::find(ReferenceModes, m_Program.Logic.CurrentData().RefMode, &ReferenceMode::Mode);
    return mode == ReferenceModes.end() ? QString() : Context.Lexicon[mode->LongLabel];
  });
  tags.Value("INCOMPLETE", [this] { return MissingPointsText(); });
  tags.Table("PointTable", [this] { return PointTable(); });
  tags.Table("StatTable", [this] { return StatTable(); });
}

void StraightnessReportViewModel::DeclareDeviceTags(ReportTags& tags) {
  auto const declare = [&](std::optional<DetectorInfo> const& device, char const* serialTag, char const* typeTag) {
    tags.Value(serialTag, [device] { return device ? QString::number(device->SerialNumber) : "---"; });
    tags.Value(typeTag, [this, device] {
      return device ? DeviceMarketInfo::GetDeviceProductName(*device, Context.Lexicon) : "---";
    });
  };
  StraightnessDataModel const& data = m_Program.DataModel;
  // Before the first value, the stored devices have measured nothing.
  auto const laser = data.HasReadings() ? data.Laser() : std::nullopt;
  declare(laser, "LASERSERIALNUMBER", "LASERTYPE");
  declare(data.HasReadings() ? data.Detector() : std::nullopt, "MSERIALNUMBER", "DETECTORTYPE");
  tags.Value("LASERSLOTNAME", [this] { return Context.Lexicon["DeviceSlot_Name_Laser"]; });
  tags.Value("DETECTORSLOTNAME", [this] { return Context.Lexicon["DeviceSlot_Name_Detector"]; });
  bool const hasLaser = laser && laser->Type() == UnitType::Laser;
  auto const elapsed = hasLaser && !laser->IsDemo() ? data.TimeSinceLaserCalibration() : std::nullopt;
  tags.Value("hasLaser", [hasLaser] { return hasLaser; });
  tags.Value("ELASPSEDCALIBRATIONTIME", [this, elapsed] { return CalibrationTimeText(elapsed, Context.Lexicon); });
}

QString StraightnessReportViewModel::MissingPointsText() const {
  auto const count = std::ssize(m_Program.DataModel.CurrentData());
  int const measured = m_Program.Logic.CurrentData().ValueCount();
  if (measured == count) return {};
  bool const isBore = m_Program.Logic.IsBoreCenter();
  return Format(Context.Lexicon[isBore ? "report_template_BoresMeasured" : "report_template_PointsMeasured"], measured,
                count);
}

void StraightnessReportViewModel::DeclareToleranceTags(ReportTags& tags) {
  StraightnessToleranceSO const tolerance = m_Program.Tolerances.GetSessionTolerance();
  tags.Value("TOLERANCE_NAME", [this, tolerance] {
    return tolerance.Vertical() || tolerance.Horizontal() ? tolerance.Name
                                                          : Context.Lexicon["report_template_TOLERANCE"];
  });
  auto const declare = [&](std::optional<ToleranceInterval> const& limits, char const* maxTag, char const* minTag) {
    tags.Value(maxTag, [this, limits] { return LimitText(limits ? limits->Max : NAN); });
    tags.Value(minTag, [this, limits] { return LimitText(limits ? limits->Min : NAN); });
  };
  declare(tolerance.Vertical(), "VMAX", "VMIN");
  declare(tolerance.Horizontal(), "HMAX", "HMIN");
  DeclareVerdict(tags, "V", tolerance.Vertical(), &StraightnessResultPoint::V);
  DeclareVerdict(tags, "H", tolerance.Horizontal(), &StraightnessResultPoint::H);
}

void StraightnessReportViewModel::DeclareVerdict(ReportTags& tags, QString const& direction,
                                                 std::optional<ToleranceInterval> const& tolerance,
                                                 double StraightnessResultPoint::*value) {
  int measured = 0, outside = 0;
  for (StraightnessResultPoint const& point : m_Program.Logic.CurrentData().Points) {
    if (std::isnan(point.*value)) continue;
    ++measured;
    if (!IsWithinTolerance(tolerance, point.*value)) ++outside;
  }
  bool const isJudged = tolerance && measured > 0;
  Lexicon const& texts = Context.Lexicon;
  tags.Value(direction + "VERDICT", [=, &texts]() -> QString {
    if (measured == 0) return UnitAndResolutionHandler::NoValueString;  // such as H of a detector with one axis
    return texts[!isJudged     ? "report_template_TOLERANCE"
                 : outside > 0 ? "report_template_StraightnessOutsideTolerance"
                               : "report_template_StraightnessWithinTolerance"];
  });
  tags.Value(direction + "OUTSIDE", [=, this, &texts] {
    return isJudged ? Format(texts["report_template_StraightnessOutsideCount"], outside, measured,
                             LimitText(tolerance->Min), LimitText(tolerance->Max))
                    : QString();
  });
  tags.Fill("TINT_" + direction, [=] {
    return !isJudged     ? ColorConstants::BackgroundLight
           : outside > 0 ? ColorConstants::WarningBackground
                         : ColorConstants::OkBackground;
  });
}

std::vector<StraightnessReportPointRow> StraightnessReportViewModel::PointTable() const {
  StraightnessToleranceSO const& tolerance = m_Program.Tolerances.GetSessionTolerance();
  std::vector<StraightnessReportPointRow> rows;
  for (StraightnessResultPoint const& point : m_Program.Logic.CurrentData().Points) {
    rows.push_back({.Index = point.Number,
                    .Distance = ValueText(point.Distance, Quantity::Length, Classification::Medium),
                    .V = Deviation(point.V),
                    .H = Deviation(point.H),
                    .IsReference = point.IsReference,
                    .HasToleranceV = tolerance.Vertical().has_value(),
                    .HasToleranceH = tolerance.Horizontal().has_value(),
                    .StatusV = IsWithinTolerance(tolerance.Vertical(), point.V),
                    .StatusH = IsWithinTolerance(tolerance.Horizontal(), point.H),
                    .Name = point.Name});
  }
  return rows;
}

std::vector<StraightnessStatTableRow> StraightnessReportViewModel::StatTable() const {
  std::vector<StraightnessStatTableRow> rows;
  for (StatItem const& item : CalculateStatistics(m_Program.Logic.CurrentData(), m_Program.Logic.AppMode)) {
    rows.push_back({0, Context.Lexicon[item.Title], Deviation(item.V), Deviation(item.H)});
  }
  return rows;
}

PictureMaker StraightnessReportViewModel::HandleImage(QString const& imageType, int suffix) {
  if (imageType != u"Vgraph" && imageType != u"Hgraph") return ReportViewModelBase::HandleImage(imageType, suffix);
  GraphWidgetVM graph;
  DrawProfile(graph, m_Program, imageType == u"Vgraph");
  graph.Model.Legend.IsVisible = true;
  return [plot = graph.Model] { return ReportImage::From(PlotToImage(plot, {1020, 320})); };
}

}  // namespace Kavrel::Orvo::Straightness

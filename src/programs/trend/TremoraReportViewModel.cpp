#include "programs/trend/TremoraReportViewModel.h"

#include <QPainter>

#include "configuration/SettingsManager.h"
#include "gui/plot/PlotPainter.h"
#include "platform/CompositeFormat.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo::Tremora {

void TremoraReportViewModel::DeclareTags(ReportTags& tags) {
  ReportViewModelBase::DeclareTags(tags);
  constexpr UnitAttribute LengthMedium{Quantity::Length, Classification::Medium};
  Lexicon const& texts = Context.Lexicon;
  tags.Value("DETECTORSERIALNUMBERS", [this] { return DetectorSerialNumbers(); });
  tags.Value("SM", LengthMedium, [this] { return m_DataModel.SM(); });
  tags.Value("SC", LengthMedium, [this] { return m_DataModel.SC(); });
  tags.Value("distunit", [this] { return UnitText(Quantity::Length, Classification::Small); });
  tags.Value("disttableunit", [this] { return UnitText(Quantity::Length, Classification::Medium); });
  tags.Value("angleunit", [this] { return UnitText(Quantity::Angle, Classification::Small); });
  tags.Value("MachineCondition",
             [&] { return texts["Tremora_MachineCondition_" + EnumName(m_DataModel.MachineCondition())]; });
  tags.Value("StartTemperature", [this] { return TemperatureText(m_DataModel.StartTemperature()); });
  tags.Value("StopTemperature", [this] { return TemperatureText(m_DataModel.StopTemperature()); });
  tags.Value("CurrentTemperatureSystem",
             [&] { return texts[IsFahrenheit() ? "Temperature_FahrenheitSymbol" : "Temperature_CelsiusSymbol"]; });
  tags.Value("StartTimeStopTime", [this] { return StartTimeStopTime(); });
  tags.Value("NumberOfPoints", [this] { return m_DataModel.XAxisMax(); });
  tags.Value("MeasurementInterval", [this] { return QString::number(m_DataModel.UsedInterval(), 'f', 0); });
  tags.Value("MeasurementIntervalUnit", [&] { return texts["Seconds_Short"]; });

  auto const delta = m_Model.GetDeltaValues(m_DataModel.GraphIntervalStartPositionRatio(),
                                            m_DataModel.GraphIntervalEndPositionRatio());
  auto const declare = [&](QString const& name, double value, Quantity quantity) {
    tags.Value(name, [this, value, quantity] { return ValueText(value, quantity, Classification::Small); });
  };
  declare("VerticalOffset", delta.VerticalOffset(), Quantity::Length);
  declare("HorizontalOffset", delta.HorizontalOffset(), Quantity::Length);
  declare("VerticalAngle", delta.VerticalAngle(), Quantity::Angle);
  declare("HorizontalAngle", delta.HorizontalAngle(), Quantity::Angle);
}

QString TremoraReportViewModel::DetectorSerialNumbers() const {
  std::vector<std::int32_t> numbers;
  for (DetectorInfo const& detector : m_DataModel.Detectors()) numbers.push_back(detector.SerialNumber);
  return GetDetectorDisplayName(numbers);
}

QString TremoraReportViewModel::StartTimeStopTime() const {
  auto const text = [this](std::optional<QDateTime> const& time) {
    return TimeText(m_DataModel.XAxisMax() == 0 ? std::nullopt : time);
  };
  return text(m_DataModel.MeasurementStartDate()) + " -> " + text(m_DataModel.MeasurementStopDate());
}

bool TremoraReportViewModel::IsFahrenheit() const {
  return Context.Settings.CurrentTemperatureSystem() == TemperatureSystem::Fahrenheit;
}

QString TremoraReportViewModel::TemperatureText(double celsius) const {
  if (std::isnan(celsius)) return UnitAndResolutionHandler::NoValueString;
  double const degrees = IsFahrenheit() ? celsius * 1.8 + 32 : celsius;
  return QString::number(std::nearbyint(degrees * 10) / 10 + 0.0);  // halves to even; adding 0 removes the sign of -0
}

QImage TremoraReportViewModel::GraphImage(TremoraPlotModel const& graph) const {
  PlotModel model = graph.Model;
  model.DefaultFontSize = model.Legend.FontSize = 13;
  model.PlotMargins.setTop(13);  // the plot area starts where it does with the larger legend of the page
  QImage image = PlotToImage(model, GraphSize, nullptr, PictureScale);
  image.setDevicePixelRatio(1);

  QPainter painter(&image);
  painter.scale(PictureScale, PictureScale);
  auto const mark = [&](double ratio, QColor const& color) {
    constexpr double Side = TremoraPlotModel::YAXIS_ANNOTATION_WIDTH;
    double const x = std::trunc(Side + (GraphSize.width() - 2 * Side) * std::clamp(ratio, 0.0, 1.0));
    painter.setPen(QPen(color, 3));
    painter.drawLine(
        QLineF(x, TremoraPlotModel::TOP_MARGIN + 1, x, GraphSize.height() - TremoraPlotModel::BOTTOM_MARGIN - 1));
  };
  mark(m_DataModel.GraphIntervalStartPositionRatio(), Qt::darkGreen);
  mark(m_DataModel.GraphIntervalEndPositionRatio(), Qt::red);
  painter.end();
  return image;
}

PictureMaker TremoraReportViewModel::HandleImage(QString const& imageType, int) {
  if (imageType == "offsetgraph") return PictureOf(GraphImage(m_Graphs.OffsetModel));
  if (imageType == "anglegraph") return PictureOf(GraphImage(m_Graphs.AngleModel));
  return ReportViewModelBase::HandleImage(imageType, 0);
}

}  // namespace Kavrel::Orvo::Tremora

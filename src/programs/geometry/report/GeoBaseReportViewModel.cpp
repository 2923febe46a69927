#include "programs/geometry/report/GeoBaseReportViewModel.h"

#include <QPainter>

#include "platform/CompositeFormat.h"
#include "platform/EnumName.h"
#include "programs/geometry/scene/GeoScenes.h"
#include "programs/geometry/scene/ResultSurface.h"
#include "scene/ImageGenerator.h"

namespace Kavrel::Orvo::GeoBase {

GeoBaseReportViewModel::GeoBaseReportViewModel(ReportContext const& context, GeoBaseDataModel const& dataModel,
                                               FlatnessReferenceModel const& reference)
    : ReportViewModelBase(context), m_DataModel(dataModel), m_Reference(reference) {
  QString const unit = UnitText(Quantity::Length, Classification::Small);
  for (GridPoint const& point : dataModel.Entity.Points()) {
    bool const isLocked = reference.IsReferencePoint(point);
    QString const format = isLocked ? " {0}" : dataModel.IsTwist() ? " {0}        {1} {2}" : " {0}: {1}";
    QString const height = SmallLength(point->Value());
    m_Points[point->YIndex].push_back({Format(format, point->Label, height, unit), point->Label, height, isLocked});
  }
}

void GeoBaseReportViewModel::DeclareTags(ReportTags& tags) {
  ReportViewModelBase::DeclareTags(tags);
  auto const range = m_DataModel.Entity.ValueRange();
  tags.Value("DETECTORSERIALNUMBERS", [this] { return GetDetectorDisplayName(m_DataModel.MeasuringDetectors()); });
  tags.Value("REFERENCEMODE", [this]() -> QString {
    return Context.Lexicon["report_template_referencemode"] + ": " +
           Context.Lexicon["Geo_ReferenceModeLong_" + EnumName(m_Reference.CurrentReferenceMode())];
  });
  tags.Value("DefaultReferencePointsUsed", [this] {
    return m_Reference.IsDefaultReference() ? Context.Lexicon["report_template_DefaultPoints"] : QString();
  });
  tags.Value("HasReferencePoints", [this] { return m_Reference.HasReferencePoints(); });
  tags.Value("HasDistances", [this] {
    return std::ranges::any_of(m_DataModel.Spacings(), [](auto const& spacing) { return !std::isnan(spacing.Value); });
  });
  tags.Value("distunit", [this] { return UnitText(Quantity::Length, Classification::Small); });
  tags.Value("spacingunit", [this] { return UnitText(Quantity::Length, Classification::Medium); });
  tags.Value("HIGHEST", [this, range] { return SmallLength(range.Max); });
  tags.Value("LOWEST", [this, range] { return SmallLength(range.Min); });
  tags.Value("PEAKTOPEAK", [this, range] { return SmallLength(range.Max - range.Min); });
  tags.Table("ReferencePointsList", [this] { return ReferencePointsList(); });
  tags.Table("DistancesList", [this] { return DistancesList(); });
  tags.Table("DistancePairs", [this] { return DistancePairs(); });
}

ReportTableList GeoBaseReportViewModel::ReferencePointsList() const {
  ReportTableList rows;
  for (std::size_t i = 0; i < m_Points[0].size(); ++i) {
    ResultPoint const &first = m_Points[0][i], &second = m_Points[1][i];
    rows.push_back({first.Cell, second.Cell, first.Label, first.Height, second.Label, second.Height});
  }
  return rows;
}

ReportTableList GeoBaseReportViewModel::DistancesList() const {
  QString const unit = UnitText(Quantity::Length, Classification::Medium);
  ReportTableList rows;
  for (auto const& [key, value] : m_DataModel.Spacings()) {
    QString const text = ValueText(value, Quantity::Length, Classification::Medium);
    rows.push_back({key + ':', std::isnan(value) ? text : Format(u" {0} {1}", text, unit)});
  }
  return rows;
}

ReportTableList GeoBaseReportViewModel::DistancePairs() const {
  auto const spacings = m_DataModel.Spacings();
  std::size_t const rowCount = (spacings.size() + 1) / 2;
  ReportTableList rows(rowCount);
  for (std::size_t i = 0; i < spacings.size(); ++i) {
    int const column = i < rowCount ? 0 : 2;
    rows[i % rowCount].SetColumnValue(column, spacings[i].Key);
    rows[i % rowCount].SetColumnValue(column + 1,
                                      ValueText(spacings[i].Value, Quantity::Length, Classification::Medium));
  }
  return rows;
}

PictureMaker GeoBaseReportViewModel::HandleImage(QString const& imageType, int suffix) {
  if (imageType == "twist_result") return PictureOf(ResultPicture());
  if (imageType != "referencelocked") return ReportViewModelBase::HandleImage(imageType, suffix);
  if (suffix != 0 && suffix != 1) return {};
  std::size_t const row = m_NextPadlock[suffix]++;
  if (row >= m_Points[suffix].size() || !m_Points[suffix][row].IsLocked) return {};
  return GetImageFromFileResource("padlock", false, false);
}

// The surface, with the colour scale at its right.
QImage GeoBaseReportViewModel::ResultPicture() const {
  QImage const surface = ImageGenerator().Generate(ResultScene(m_DataModel, Context.Units), DefaultImageSize);
  auto const range = m_DataModel.Entity.ValueRange();
  if (surface.isNull() || std::isnan(range.Min)) return surface;

  constexpr int ScaleWidth = 64, Sharpness = ImageGenerator::Sharpness, Steps = 32;
  QImage picture(surface.size() + QSize(ScaleWidth * Sharpness, 0), QImage::Format_ARGB32_Premultiplied);
  picture.fill(Qt::transparent);
  QPainter painter(&picture);
  painter.drawImage(surface.rect(), surface);
  painter.scale(Sharpness, Sharpness);
  QRectF const bar(surface.width() / Sharpness + ScaleWidth / 2 - 6, 60, 12, surface.height() / Sharpness - 120);
  QLinearGradient colors(bar.bottomLeft(), bar.topLeft());
  for (int i = 0; i <= Steps; ++i)
    colors.setColorAt(1.0 * i / Steps, HeightColor(std::lerp(range.Min, range.Max, 1.0 * i / Steps), range));
  painter.fillRect(bar, colors);

  QFont font("Roboto");
  font.setPixelSize(10);
  painter.setFont(font);
  painter.setPen(ColorConstants::Ink);
  for (auto const& [value, y] : {std::pair(range.Max, bar.top() - 18), std::pair(range.Min, bar.bottom() + 2)}) {
    painter.drawText(
        QRectF(bar.center().x() - ScaleWidth / 2, y, ScaleWidth, 16), Qt::AlignCenter,
        SmallLength(value).replace('-', u'\u2212') + ' ' + UnitText(Quantity::Length, Classification::Small));
  }
  painter.end();
  return picture;
}

}  // namespace Kavrel::Orvo::GeoBase

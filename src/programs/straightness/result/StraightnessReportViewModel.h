#pragma once

#include "programs/straightness/StraightnessContext.h"
#include "reports/ReportViewModelBase.h"
#include "reports/tables/StraightnessRows.h"

namespace Kavrel::Orvo::Straightness {

// The tags, tables and graphs of the straightness and the bore center report.
class StraightnessReportViewModel : public ReportViewModelBase {
 public:
  StraightnessReportViewModel(ReportContext const& context, StraightnessContext const& program)
      : ReportViewModelBase(context), m_Program(program) {}

  void DeclareTags(ReportTags& tags) override;

  std::vector<StraightnessReportPointRow> PointTable() const;
  std::vector<StraightnessStatTableRow> StatTable() const;

 protected:
  // "Vgraph" and "Hgraph" are the two profiles.
  PictureMaker HandleImage(QString const& imageType, int suffix) override;

 private:
  void DeclareDeviceTags(ReportTags& tags);
  // "2 of 5 points measured"; empty when none is missing.
  QString MissingPointsText() const;
  void DeclareToleranceTags(ReportTags& tags);
  // What the tolerance says of all points together.
  void DeclareVerdict(ReportTags& tags, QString const& direction, std::optional<ToleranceInterval> const& tolerance,
                      double StraightnessResultPoint::*value);
  QString LimitText(double limit) const { return Context.Units.LimitString(limit, Quantity::Length); }
  QString Deviation(double value) const { return ValueText(value, Quantity::Length, Classification::Small); }

  StraightnessContext const& m_Program;
};

}  // namespace Kavrel::Orvo::Straightness

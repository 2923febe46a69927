#pragma once

#include "programs/shaft/report/ShaftReportViewModelBase.h"

namespace Kavrel::Orvo::Shaft {

class FullResultTableItemVM;
class FullResultTableVM;
class ShaftMeasurementModel;

// The report on two machines with one coupling: horizontal, vertical or cardan.
class ShaftReportViewModel : public ShaftReportViewModelBase {
 public:
  ShaftReportViewModel(ReportContext const& context, ShaftMeasurementModel const& measurementModel,
                       bool isThumbnail = false);
  ~ShaftReportViewModel() override;
  void DeclareTags(ReportTags& tags) override;

 protected:
  PictureMaker HandleImage(QString const& imageType, int suffix) override;

 private:
  ShaftCoupling const& Coupling() const;
  ShaftMeasurementResult ResultOf(ShaftCalcContext const& context) const;
  std::unique_ptr<FullResultTableVM> TableOf(std::shared_ptr<ShaftCalcContext> const& context) const;

  void DeclareResult(ReportTags& tags, ResultCell cell);
  void DeclareTolerances(ReportTags& tags);
  void DeclareSetup(ReportTags& tags);
  void DeclareMachines(ReportTags& tags);
  void DeclareSoftfoot(ReportTags& tags);
  QString CouplingTypeName() const;
  QImage OwnImage(QString const& imageType, int suffix);
  bool IsFootLocked(int number) const;

  // The average of one measurement alone is worth a row only if it is not the newest one.
  static bool HasAverage(FullResultTableVM const& table);
  bool IsShown(FullResultTableItemVM const& item) const;
  ReportTableList MeasurementTable(FullResultTableVM const& table) const;
  QString MeasurementLegend(FullResultTableVM const& table) const;
  ReportTableList AverageTable(FullResultTableVM const& table) const;
  ReportTableList ToleranceTable() const;
  ReportTableList DistanceTable() const;
  ReportTableList FeetTable(Direction direction) const;
  bool HasShims() const;
  ReportTableList ShimTable() const;

  ShaftMeasurementModel const& m_MeasurementModel;
  QSize const m_ImageSize;
  std::unique_ptr<FullResultTableVM> const m_TableAsFound, m_TableAsLeft;
  ShaftMeasurementResult const m_Result;
  ShaftMeasurementResult const m_ResultAsFound;  // no values unless the machines were adjusted
  ShaftMeasurementResult const m_FirstResult;    // no values unless it was measured again before that
};

}  // namespace Kavrel::Orvo::Shaft

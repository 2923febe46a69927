#pragma once

#include "programs/shaft/report/ShaftReportViewModelBase.h"

namespace Kavrel::Orvo {
class Icons;
}

namespace Kavrel::Orvo::Shaft {

// The report on a machine train: tables by coupling, machine and foot, and functions that take an index from 0.
class TrainReportViewModel : public ShaftReportViewModelBase {
 public:
  // The icons are those of the train graph.
  TrainReportViewModel(ReportContext const& context, ShaftDataModel& dataModel, Icons const& icons)
      : ShaftReportViewModelBase(context, dataModel), m_Icons(icons) {}
  void DeclareTags(ReportTags& tags) override;

 protected:
  PictureMaker HandleImage(QString const& imageType, int suffix) override;

 private:
  // The first three parameters of a function: "V,Offset,0".
  struct Address {
    ResultCell Cell;
    int Coupling;
  };
  Address ParseAddress(QStringList const& parameters, char const* typeMessage) const;
  ShaftMeasurementResult ResultOf(Stage stage, int coupling) const;
  ShaftMeasurementResult AsLeft(int coupling) const { return ResultOf(Stage::AsLeft, coupling); }

  void DeclareFunctions(ReportTags& tags);
  // One value of a coupling's result. It has its unit only under the heading of another kind of value: a manual entry
  // is never shown as a gap.
  QString CouplingMeasurement(QStringList const& parameters) const;
  QString HeadingOf(ResultCell cell, int coupling) const { return ResultHeading(cell, AsLeft(coupling), coupling); }
  // Whether one row of headings is right for all couplings: none of them is a spacer shaft or shows a gap of its own.
  bool HaveSameHeadings() const;
  bool HasCouplingResult(int coupling) const;

  // Empty for a result that was not measured: one after an adjustment, here or at the neighbouring coupling.
  QString MethodOf(Stage stage, int coupling) const;
  // The method of all results of the coupling that the report shows; empty if they differ.
  QString CommonMethod(int coupling) const;
  std::vector<TrainTableRow> TrainTable(Stage stage) const;
  std::vector<ThermalTableRow> ThermalTable() const;
  std::vector<ToleranceTableRow> ToleranceTable() const;
  std::vector<MachineComponent> Machines() const;
  ReportTableList SideBySideFeet(Direction direction) const;
  ReportTableList DistanceTable() const;

  Icons const& m_Icons;
};

}  // namespace Kavrel::Orvo::Shaft

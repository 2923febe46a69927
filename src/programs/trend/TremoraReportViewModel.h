#pragma once

#include "programs/trend/graphs/TremoraGraphs.h"
#include "reports/ReportViewModelBase.h"

namespace Kavrel::Orvo::Tremora {

// The tags of the trend report, and its pictures "offsetgraph" and "anglegraph".
class TremoraReportViewModel : public ReportViewModelBase {
 public:
  // In view units. The pictures have PictureScale pixels for each, so that they print sharply.
  static constexpr QSize GraphSize{700, 200};
  static constexpr int PictureScale = 2;

  TremoraReportViewModel(ReportContext const& context, TremoraDataModel const& dataModel,
                         TremoraMeasurementModel const& model, TremoraGraphs const& graphs)
      : ReportViewModelBase(context), m_DataModel(dataModel), m_Model(model), m_Graphs(graphs) {}

  void DeclareTags(ReportTags& tags) override;

  QString DetectorSerialNumbers() const;
  QString StartTimeStopTime() const;
  // In the user's unit, to a tenth of a degree.
  QString TemperatureText(double celsius) const;
  // The graph with a green line at the start marker and a red one at the end marker.
  QImage GraphImage(TremoraPlotModel const& graph) const;

 private:
  PictureMaker HandleImage(QString const& imageType, int suffix) override;
  bool IsFahrenheit() const;

  TremoraDataModel const& m_DataModel;
  TremoraMeasurementModel const& m_Model;
  TremoraGraphs const& m_Graphs;
};

}  // namespace Kavrel::Orvo::Tremora

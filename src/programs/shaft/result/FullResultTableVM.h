#pragma once

#include <QPointer>

#include "gui/controls/results/ResultSymbols.h"
#include "gui/framework/ObjectListModel.h"
#include "programs/shaft/model/IResultAdjustSubVM.h"
#include "programs/shaft/result/FullResultTableItemVM.h"

namespace Kavrel::Orvo {
struct ApplicationServices;
}

namespace Kavrel::Orvo::Shaft {

class ShaftDataModel;

// All measurements and adjustments of one coupling, newest first, with the average and the spread of the used ones.
// Call SetContext (a context with history), SetVisibilityAndZoom (the coupling's index), then UpdateResult.
class FullResultTableVM : public ViewModelBase, public IResultAdjustSubVM {
  Q_OBJECT
  VIEW("Orvo/Shaft/FullResultTable.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Items READ GetItems CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ResultValues AverageValues READ AverageValues NOTIFY StatisticsChanged)
  Q_PROPERTY(Kavrel::Orvo::ResultValues PeakToPeakValues READ PeakToPeakValues NOTIFY StatisticsChanged)
  Q_PROPERTY(bool AverageQualityAvailable READ AverageQualityAvailable NOTIFY StatisticsChanged)
  Q_PROPERTY(bool IsNewestUnused READ IsNewestUnused NOTIFY StatisticsChanged)
  Q_PROPERTY(bool IsHorizontal READ IsHorizontal CONSTANT)
  NOTIFIED_READONLY(double, AverageQuality, qQNaN())
  NOTIFIED_READONLY(Kavrel::Orvo::ResultSymbols, Symbols)
  NOTIFIED_READONLY(QStringList, ResultEnds, QString(), QString())
  // The parameter is the row.
  COMMAND(DetailsCommand, [this](QVariant const& row) { ShowDetails(row.value<FullResultTableItemVM*>()); })
  COMMAND(DeleteCommand, [this](QVariant const& row) { AskToDelete(row.value<FullResultTableItemVM*>()); })

 public:
  static constexpr char const* MODULE = "FullResultTableVM";

  // Only the two commands need the services; a report passes null.
  explicit FullResultTableVM(ShaftDataModel& dataModel, ApplicationServices const* services = nullptr)
      : m_DataModel(dataModel), m_Services(services) {}

  void SetConfig(bool, bool) override {}
  void SetViewMode(ViewMode) override {}
  void SetVisibilityAndZoom(int firstItem, int) override { m_CouplingIndex = firstItem; }
  void SetActiveItem(int) override {}
  void SetContext(std::shared_ptr<ShaftCalcContext> ctx) override { m_Context = std::move(ctx); }
  void UpdateResult();
  void Dispose();

  ObjectListModel<FullResultTableItemVM> Items;
  // The row whose details are open; null when they are closed, or when the rows are new.
  QPointer<FullResultTableItemVM const> ActiveDetailsView;
  // Of the used rows; empty without rows. All NaN when their quantities differ.
  std::optional<ShaftMeasurementResult> Average, PeakToPeak;
  bool AverageQualityAvailable() const { return !qIsNaN(AverageQuality()); }
  // The newest measurement is left out of the average, but the corrections of the feet still follow it.
  bool IsNewestUnused() const;

  bool IsHorizontal() const;
  QString IconVertical() const;
  QString IconHorizontal() const;

  Q_SIGNAL void StatisticsChanged();

 private:
  ObjectListModelBase* GetItems() { return &Items; }
  ResultValues AverageValues() const { return Average ? ToResultValues(*Average) : ResultValues(); }
  ResultValues PeakToPeakValues() const { return PeakToPeak ? ToResultValues(*PeakToPeak) : ResultValues(); }
  ShaftMeasurementResult ResultOf(CalcContainer const& container) const;
  void UpdateUse();
  void UpdateHeadings(bool hasManualEntry);
  void CollapseOthers(FullResultTableItemVM const& expanded);
  void ShowDetails(FullResultTableItemVM const* row);
  void AskToDelete(FullResultTableItemVM const* row);

  ShaftDataModel& m_DataModel;
  ApplicationServices const* m_Services;
  std::shared_ptr<ShaftCalcContext> m_Context;
  int m_CouplingIndex = 0;
  std::vector<Subscription> m_RowChanges;
};

}  // namespace Kavrel::Orvo::Shaft

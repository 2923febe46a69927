#pragma once

#include "gui/controls/results/ResultSymbols.h"
#include "gui/framework/ObjectListModel.h"
#include "programs/shaft/measure/QuickResultVM.h"

namespace Kavrel::Orvo::Shaft {

// The newest results of the current coupling, newest first. It has rows between OnEnter and OnExit.
class QuickTableVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Results READ GetResults CONSTANT)
  // The first row, or null.
  NOTIFIED_READONLY(Kavrel::Orvo::Shaft::QuickResultVM*, CurrentResult)
  NOTIFIED_READONLY(bool, ShowGap)
  NOTIFIED_READONLY(Kavrel::Orvo::ResultSymbols, Symbols)
  // Of the two columns of each direction.
  NOTIFIED_READONLY(QStringList, ResultEnds, "", "")
  NOTIFIED_READONLY(QString, IconVertical)
  NOTIFIED_READONLY(QString, IconHorizontal)
  NOTIFIED_READONLY(QString, VerticalShort)
  NOTIFIED_READONLY(QString, HorizontalShort)
  COMMAND(DetailsCommand, [this] { ShowDetails(); })

 public:
  static constexpr int NR_OF_RESULTS = 4;

  explicit QuickTableVM(ShaftProgramContext const& context);

  void OnEnter() override;
  void OnExit() override;
  void RefreshAllRows();

  ObjectListModel<QuickResultVM> Results;

 private:
  static constexpr char const* MODULE = "QuickTableVM";

  ObjectListModelBase* GetResults() { return &Results; }
  std::vector<std::unique_ptr<QuickResultVM>> GetLatestResults() const;
  void SetRows(std::vector<std::unique_ptr<QuickResultVM>> rows);
  void ShowDetails();
  void UpdateHeadings();

  ShaftProgramContext const& m_Context;
};

}  // namespace Kavrel::Orvo::Shaft

#pragma once

#include "gui/framework/ObjectListModel.h"
#include "programs/shaft/model/IResultAdjustSubVM.h"
#include "programs/shaft/result/CouplingViewModel.h"

namespace Kavrel::Orvo::Shaft {

// The results of the couplings in view in one direction, or in the split view both directions of one coupling.
class CouplingBarViewModel : public ViewModelBase, public IResultAdjustSubVM {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Items READ GetItems CONSTANT)
  // The items run from right to left, like the couplings of a mirrored train.
  NOTIFIED_READONLY(bool, IsReversed)

 public:
  static constexpr char const* MODULE = "CouplingBarViewModel";

  CouplingBarViewModel(UnitAndResolutionHandler const& units, Lexicon const& lexicon)
      : m_Units(units), m_Lexicon(lexicon) {}

  void SetConfig(bool isVerticalProgram, bool isMirrored) override;
  void SetViewMode(ViewMode viewMode) override { m_ViewMode = viewMode; }
  void SetVisibilityAndZoom(int firstMachine, int machineCount) override;
  void SetActiveItem(int selected) override;
  void SetContext(std::shared_ptr<ShaftCalcContext> ctx) override { m_Context = std::move(ctx); }

  // Reuses the items, so that a live value creates no views.
  void UpdateResult();

  ObjectListModel<CouplingViewModel> Items;

 private:
  ObjectListModelBase* GetItems() { return &Items; }

  UnitAndResolutionHandler const& m_Units;
  Lexicon const& m_Lexicon;
  std::shared_ptr<ShaftCalcContext> m_Context;
  ViewMode m_ViewMode = ViewMode::V;
  int m_FirstMachine = 0;
  int m_MachineCount = 3;
  bool m_IsVerticalProgram = false;
  bool m_IsMirrored = false;
};

}  // namespace Kavrel::Orvo::Shaft

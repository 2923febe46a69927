#pragma once

#include "gui/framework/ViewModelBase.h"
#include "programs/shaft/ShaftProgramContext.h"

Q_MOC_INCLUDE("programs/shaft/scene/ShaftSceneFSM.h")

namespace Kavrel::Orvo::Shaft {

// The shims for the flange bolts of a vertical machine. The title area is hidden while it is shown.
class ShimViewVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Shaft/ShimView.qml")
  Q_PROPERTY(Kavrel::Orvo::Shaft::ShaftSceneFSM* Scene READ Scene CONSTANT)
  // In mm, from bolt 1 on: where the flange is relative to its highest bolt. Minus 0.2 means: add 0.2.
  NOTIFIED_READONLY(QList<double>, ShimValues)
  // These shims were put in, and the coupling was not measured since.
  NOTIFIED_READONLY(bool, ArePutIn)
  COMMAND(BackCommand, [this] { ShowShimmedQuestion(); })

 public:
  explicit ShimViewVM(ShaftProgramContext const& context) : m_Context(context) {}

  void OnEnter() override;
  void OnExit() override;

 private:
  ShaftSceneFSM* Scene() const { return &m_Context.Scene; }
  void ShowShimmedQuestion();

  ShaftProgramContext const& m_Context;
};

}  // namespace Kavrel::Orvo::Shaft

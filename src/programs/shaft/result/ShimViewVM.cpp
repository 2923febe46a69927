#include "programs/shaft/result/ShimViewVM.h"

#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftMeasurementModel.h"

namespace Kavrel::Orvo::Shaft {

void ShimViewVM::OnEnter() {
  m_Context.Services.Frame.Root.SetTitleAreaIsVisible(false);
  QList<double> shims;
  // The small step keeps a rounding error from showing as minus zero.
  for (double const shim : m_Context.MeasurementModel.VerticalShims()) shims.push_back(shim + 1e-5);
  SetShimValues(shims);
  SetArePutIn(m_Context.DataModel.IsShimmed());
}

void ShimViewVM::OnExit() {
  m_Context.Services.Frame.Root.SetTitleAreaIsVisible(true);
  ViewModelBase::OnExit();
}

void ShimViewVM::ShowShimmedQuestion() {
  auto const back = [&program = m_Context.Program] { program.SendEvent(ShaftFSMEvent::Back); };
  if (ArePutIn() || m_Context.DataModel.IsLocked()) return back();
  Lexicon const& texts = m_Context.Services.Lexicon;
  ConfirmDialogBuilder(m_Context.Services.Dialogs.Popups, Yes::IsHarmless)
      .Title(texts["AdjustPage_ShimView_VerticalAdjustment_Confirmation_Header"])
      .Message(texts["AdjustPage_ShimView_VerticalAdjustment_Confirmation_Body"])
      .OnOk([back, &model = m_Context.DataModel](Dialog&) {
        model.SetAsShimmed();
        back();
      })
      // An unanswered question is cancelled after it has faded out, when the program may be gone.
      .OnCancel([back, self = QPointer(this)] {
        if (self) back();
      })
      .Show();
}

}  // namespace Kavrel::Orvo::Shaft

#include "programs/straightness/measure/MeasurementDialogs.h"

#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/popups/DialogBuilder.h"

namespace Kavrel::Orvo::Straightness {

MeasurementDialogs::MeasurementDialogs(StraightnessContext const& context, PointTableVM const& table)
    : m_Services(context.Services) {
  StraightnessMeasurementFSM& fsm = context.Logic.MeasurementFSM;
  auto const on = [this](auto& event, auto handler) { m_Events.push_back(event.Subscribe(handler)); };
  on(fsm.BorderWarningUserInteraction, [this](Action const& accept, Action const& decline) {
    Ask("MeasurementPage_Border_Warning_Warning_Title",
        m_Services.Lexicon["MeasurementPage_Border_Warning_Warning_Body"], accept, decline);
  });
  on(fsm.RemeasureDialogUserInteraction, [this, &table](Action const& accept, Action const& decline) {
    ResultTableRow const* const row = table.ActiveRow();
    if (!row) return decline();
    UnitAndResolutionHandler const& units = m_Services.Units;
    Ask("RemeasureDialog_Title",
        Format(u"#{0} - {1}{2} \n{3}", row->Index,
               units.ViewString(row->Distance, Quantity::Length, Classification::Medium),
               units.GetDefaultUnitString(Quantity::Length, Classification::Medium),
               m_Services.Lexicon["RemeasureDialog_Body"]),
        accept, decline);
  });
  on(fsm.CancelBorderWarningUserInteraction, [this] { CancelQuestion(); });
  on(fsm.CancelRemeasureDialogUserInteraction, [this] { CancelQuestion(); });
  on(fsm.AcquiringUserInteraction, [this](Action const& abort) { ShowProgress(abort); });
  on(fsm.AcquireProgress, [this](double percent) {
    if (m_Progress) m_Progress->SetProgress(static_cast<int>(percent));
  });
  on(fsm.AcquireAborted, [this] { CloseProgress(); });
}

void MeasurementDialogs::Ask(char const* title, QString const& message, Action const& accept, Action const& decline) {
  m_QuestionIsValid = std::make_shared<char>();
  std::weak_ptr const isValid = m_QuestionIsValid;
  m_Question = ConfirmDialogBuilder(m_Services.Dialogs.Popups)
                   .Title(m_Services.Lexicon[title])
                   .Message(message)
                   .OnOk([isValid, accept](Dialog&) {
                     if (!isValid.expired()) accept();
                   })
                   .OnCancel([isValid, decline] {
                     if (!isValid.expired()) decline();
                   })
                   .Show();
}

void MeasurementDialogs::CancelQuestion() {
  m_QuestionIsValid.reset();
  if (QPointer const question = std::exchange(m_Question, nullptr)) question->Dismiss();
}

// Without a filter the reading is there at once.
void MeasurementDialogs::ShowProgress(Action const& abort) {
  if (m_Services.DeviceManager.CurrentFilterLevel() < 1) return;
  auto progress = std::make_unique<BlockingProgressVM>();
  progress->SetLabel(m_Services.Lexicon["Straightness_MeasurementPage_Acquiring"]);
  progress->SetAbortCommand(new DelegateCommand([abort](QVariant const&) { abort(); }, {}, progress.get()));
  m_Progress = progress.get();
  m_Services.Dialogs.Popups.Show(std::move(progress));
}

void MeasurementDialogs::CloseProgress() {
  QPointer const progress = std::exchange(m_Progress, nullptr);
  if (!progress) return;
  progress->SetAbortCommand(nullptr);
  progress->RequestClose();
}

}  // namespace Kavrel::Orvo::Straightness

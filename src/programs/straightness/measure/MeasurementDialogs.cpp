#include "programs/straightness/measure/MeasurementDialogs.h"

#include "gui/dialogs/Dialogs.h"
#include "programs/framework/Alerts.h"

namespace Kavrel::Orvo::Straightness {

MeasurementDialogs::MeasurementDialogs(StraightnessContext const& context, PointTableVM const& table)
    : m_Services(context.Services), m_Question(m_Services.Dialogs.Popups), m_Progress(m_Services.Dialogs.Popups) {
  StraightnessMeasurementFSM& fsm = context.Logic.MeasurementFSM;
  auto const on = [this](auto& event, auto handler) { m_Events.push_back(event.Subscribe(handler)); };
  on(fsm.BorderWarningUserInteraction, [this, &context](Action const& accept, Action const& decline) {
    // In each bore, the detector can be mounted anew.
    StraightnessMeasurementLogic const& logic = context.Logic;
    bool const hasOthers = logic.IsBoreCenter()
                               ? !logic.MeasuredValuesForPoint(logic.MeasurementFSM.ActivePoint()).empty()
                               : context.DataModel.HasReadings();
    char const* const body =
        hasOthers ? "MeasurementPage_Border_Warning_Others_Body" : "MeasurementPage_Border_Warning_Warning_Body";
    m_Question.Confirm("MeasurementPage_Border_Warning_Warning_Title", body, Yes::IsHarmless, accept, decline);
  });
  on(fsm.RemeasureDialogUserInteraction, [this, &table](Action const& accept, Action const& decline) {
    ResultTableRow const* const row = table.ActiveRow();
    if (!row) return decline();
    UnitAndResolutionHandler const& units = m_Services.Units;
    m_Question.ConfirmText(m_Services.Lexicon["RemeasureDialog_Title"],
                           Format(u"#{0} - {1}{2} \n{3}", row->Index,
                                  units.ViewString(row->Distance, Quantity::Length, Classification::Medium),
                                  units.GetDefaultUnitString(Quantity::Length, Classification::Medium),
                                  m_Services.Lexicon["RemeasureDialog_Body"]),
                           Yes::Deletes, accept, decline);
  });
  on(fsm.CancelBorderWarningUserInteraction, [this] { m_Question.Withdraw(); });
  on(fsm.CancelRemeasureDialogUserInteraction, [this] { m_Question.Withdraw(); });
  on(fsm.AcquiringUserInteraction, [this](Action const& abort) {
    // Without a filter the reading is there at once.
    if (m_Services.DeviceManager.CurrentFilterLevel() > 0)
      m_Progress.Show("Straightness_MeasurementPage_Acquiring", abort);
  });
  on(fsm.AcquireProgress, [this](double percent) { m_Progress.SetProgress(percent); });
  on(fsm.AngleMissing, [this] { ShowAlert(m_Services, "Angle_Missing_Header", "Angle_Missing_Body"); });
  on(fsm.AcquireAborted, [this] { m_Progress.Close(); });
}

}  // namespace Kavrel::Orvo::Straightness

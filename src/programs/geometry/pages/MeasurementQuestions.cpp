#include "programs/geometry/pages/MeasurementQuestions.h"

#include "devices/services/devices/DeviceManager.h"
#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/popups/DialogBuilder.h"

namespace Kavrel::Orvo::GeoBase {

MeasurementQuestions::MeasurementQuestions(GeoBaseContext const& context, Command& abort)
    : m_Services(context.Services), m_Handler(context.MeasurementModel.SectionHandler), m_Abort(abort) {
  m_Events.push_back(m_Handler.BorderWarningUserInteraction.Subscribe([this](Answer accept, Answer decline) {
    Confirm("MeasurementPage_Border_Warning_Warning_Title", "MeasurementPage_Border_Warning_Warning_Body", accept,
            decline);
  }));
  m_Events.push_back(m_Handler.CancelBorderWarningUserInteraction.Subscribe([this] {
    if (m_Question) m_Question->Dismiss();
  }));
  m_Events.push_back(m_Handler.ConfirmRemovePointUserInteraction.Subscribe([this](Answer remeasure, Answer cancel) {
    Confirm("MeasurementPage_RemovePoint_Warning_Title", "MeasurementPage_RemovePoint_Warning_Body", remeasure, cancel);
  }));
  m_Events.push_back(m_Handler.ConfirmNewDetectorUserInteraction.Subscribe([this](Answer restart, Answer cancel) {
    Confirm("Geo_NewDetector_Title", "Geo_NewDetector_Body", restart, cancel);
  }));
  m_Events.push_back(m_Handler.RemoveSectionOrPointUserInteraction.Subscribe(
      [this](Answer section, Answer point, Answer cancel) { AskSectionOrPoint(section, point, cancel); }));
  for (char const* const property : {"Acquiring", "AcquireProgress"})
    m_Events.push_back(m_Handler.SubscribePropertyChanged(property, [this] { UpdateProgress(); }));
}

MeasurementQuestions::~MeasurementQuestions() {
  m_Events.clear();
  if (m_Question) m_Question->Dismiss();
  if (m_Progress) m_Progress->RequestClose();
}

void MeasurementQuestions::Confirm(char const* title, char const* message, Answer const& yes, Answer const& no) {
  m_Question = ConfirmDialogBuilder(m_Services.Dialogs.Popups)
                   .Title(m_Services.Lexicon[title])
                   .Message(m_Services.Lexicon[message])
                   .OnOk([yes](Dialog&) { yes(); })
                   .OnCancel(no)
                   .Show();
}

void MeasurementQuestions::AskSectionOrPoint(Answer const& section, Answer const& point, Answer const& cancel) {
  Lexicon const& texts = m_Services.Lexicon;
  m_Question = DialogBuilder(m_Services.Dialogs.Popups)
                   .Title(texts["MeasurementPage_RemoveSection_Warning_Title"])
                   .Message(texts["MeasurementPage_RemoveSection_Warning_Body"])
                   .AddButton(texts["MeasurementPage_RemoveSection"], [section](Dialog&) { section(); }, {})
                   .AddButton(texts["MeasurementPage_RemovePoint"], [point](Dialog&) { point(); }, {})
                   .OnClose(cancel)
                   .Show();
}

// Without a filter the value is there at once.
void MeasurementQuestions::UpdateProgress() {
  if (!m_Handler.Acquiring() || m_Services.DeviceManager.CurrentFilterLevel() == 0) {
    if (auto const progress = std::exchange(m_Progress, nullptr)) progress->RequestClose();
    return;
  }
  if (!m_Progress) {
    auto progress = std::make_unique<BlockingProgressVM>();
    progress->SetLabel(m_Services.Lexicon["Geo_Acquiring"]);
    progress->SetAbortCommand(&m_Abort);
    m_Progress = progress.get();
    m_Services.Dialogs.Popups.Show(std::move(progress));
  }
  m_Progress->SetProgress(m_Handler.AcquireProgress());
}

}  // namespace Kavrel::Orvo::GeoBase

// Entering and leaving the page, and making the report. The user's commands are in ReportPageCommands.cpp.
#include "reports/page/GenericReportPageVM.h"

#include <QFileInfo>

#include "foundation/InfoTimer.h"
#include "gui/framework/frame/LayoutRootViewModel.h"
#include "persistence/session/SessionManager.h"
#include "reports/ReportGenerator.h"

namespace Kavrel::Orvo {

GenericReportPageVM::GenericReportPageVM(ReportContext const& context, IProgramVM& owner, ProgramType programType,
                                         ReportVMFactory vm, std::unique_ptr<TemplateManager> templates)
    : m_Context(context),
      m_Owner(owner),
      m_CreateViewModel(std::move(vm)),
      m_CachePath(context.Storage.GetPath(Location::Root) + '/' + ReportFactory::ProgramTypeToFileName(programType)),
      m_TemplateList(context, programType, std::move(templates)),
      m_Viewer(context.Frames, context.Background),
      m_Routines(context.Frames) {}

void GenericReportPageVM::OnEnter() {
  ViewModelBase::OnEnter();
  // Must come before ForceReRender below, since HandleReportRequest drops requests while the page
  // is closed.
  m_IsOpen = true;
  if (m_TemplateList.Update()) m_Viewer.ClearPages();
  auto const render = [this] { ForceReRender(); };
  WhileShown(m_Owner.DataModelChanged, render);
  WhileShown(m_TemplateList.Chosen, render);
  WhileShown(m_Context.Units.UnitAndResolutionSettingsUpdated, render);
  WhileShown(m_Context.Lexicon.OnChangeLanguage, [this] {
    m_TemplateList.UpdateNames();
    ForceReRender();
  });
  // The lock decides whether Render fetches a source for a report that is not being saved, and
  // whether photos and saving are available, so both are brought up to date.
  WhileShown(m_Context.Sessions, &SessionManager::IsLockedChanged, [this] {
    ForceReRender();
    UpdateAvailability();
  });
  WhileShown(m_TemplateList.CloseRequested, [this] { CloseTemplateList(); });
  UpdateAvailability();
  ForceReRender();
}

// The report must not go on reading: the program may be ending, and its measurement with it.
void GenericReportPageVM::OnExit() {
  ViewModelBase::OnExit();
  m_IsOpen = false;
  // A stopped RenderAll does not reach its own cleanup, so the lines below do it instead: they
  // drop waiting requests, the signature and the wish to share.
  m_Routines.StopAll();
  m_WaitingSaves.clear();
  m_ShouldUpdateReport = false;
  if (Session* const session = m_Context.Sessions.CurrentSession()) session->SignatureData.clear();
  m_SharesNextReport = false;
  // Other reports may stay in the viewer until the next OnEnter.
  if (m_ShowsSignedReport) m_Viewer.ClearPages();
  CloseTemplateList();
  // Otherwise ReportIsRendering would stay true, and HandleReportRequest would not start RenderAll
  // again after the next OnEnter.
  SetRendering(false);
}

void GenericReportPageVM::UpdateAvailability() {
  // Must be set first, as the next line reads it back through CanSaveAndShare.
  SetCanSaveAndShare(m_Context.Sessions.IsLocked());
  SetPhotosAvailable(m_ContainsPhoto && !CanSaveAndShare());
}

void GenericReportPageVM::SetRendering(bool isRendering) {
  m_Context.Root.SetTitleAreaIsEnabled(!isRendering);
  SetReportIsRendering(isRendering);
  RefreshCommands();
}

void GenericReportPageVM::ForceReRender() {
  Log::Debug(MODULE, u"Force Re render");
  HandleReportRequest({});
}

// Requests without a SaveName merge into one flag, while each save waits in the queue with its own
// name, format and signature. If a report is already being made, the loop in RenderAll picks the
// request up.
void GenericReportPageVM::HandleReportRequest(Request request) {
  if (!m_IsOpen) return;
  Log::Debug(MODULE, u"HandleReportRequest: Format = {0}, request: {1}",
             QString(request.Format == ReportFormat::Pdf ? "Pdf" : "Excel"),
             QString(request.SaveName.isEmpty() ? "Generate" : "Save"));
  if (request.SaveName.isEmpty())
    m_ShouldUpdateReport = true;
  else
    m_WaitingSaves.push_back(std::move(request));
  if (ReportIsRendering()) return;
  // Set before the routine starts, so that further requests in the same frame find it true and do
  // not start a second RenderAll.
  SetRendering(true);
  m_Routines.Start(RenderAll());
}

Routine GenericReportPageVM::RenderAll() {
  // Often several changes come in one frame, and the program may still be in the middle of one.
  co_await EndOfFrame();
  // A save settles a pending update as well: two saves and an update make two reports, not three.
  // A change that arrives during Render sets the flag again and leads to another round.
  while (m_ShouldUpdateReport || !m_WaitingSaves.empty()) {
    if (m_IsCopyingPhotos) co_await Until([this] { return !m_IsCopyingPhotos; });
    m_ShouldUpdateReport = false;  // a save shows its report too
    Request request;
    if (!m_WaitingSaves.empty()) {
      request = m_WaitingSaves.front();
      // Removed before rendering, so a failed save is not tried again.
      m_WaitingSaves.erase(m_WaitingSaves.begin());
    }
    Routine rendering = Render(request);
    try {
      co_await rendering;
    } catch (std::exception const& error) {
      Log::Error(MODULE, u"Error in CreateReport: {0}", error.what());
      OnFailed(request);
    }
    // Also when the template has no place for it: a signature is for one report only.
    if (Session* const session = m_Context.Sessions.CurrentSession()) session->SignatureData.clear();
  }
  SetRendering(false);
  if (std::exchange(m_SharesNextReport, false)) ShareFile();
}

// Makes the report, writes it in the background and shows it. What it throws reaches RenderAll at
// co_await and ends in OnFailed.
Routine GenericReportPageVM::Render(Request request) {
  InfoTimer const timer("Report");
  Log::Debug(MODULE, u"Attempting to create report.");
  SetHasFailed(false);
  m_ShowsSignedReport = false;
  TemplateVM const* const selected = m_TemplateList.SelectedTemplate();
  if (!selected) throw std::runtime_error("Could not find any templates!");
  Session* const session = m_Context.Sessions.CurrentSession();
  if (!session) throw std::runtime_error("no measurement is open");
  session->SignatureData = request.Signature;
  // The measurement's id is taken now, because the current session may be another one by the time
  // a file is saved.
  auto const noteOrigin = [&origins = m_Context.Storage.Origins(), id = session->MeasurementId()](QString const& path) {
    origins.Note(path, id);
  };
  bool const canBeSaved = !request.SaveName.isEmpty() || m_Context.Sessions.IsLocked();
  // Fetched before the first wait, so it belongs to the state the report starts from. It stays
  // empty for an unlocked session without a save.
  QByteArray const source = canBeSaved ? ReportSource() : QByteArray();

  ReportServices const services{m_Context.Frames,  m_Context.Background, ReportFontCollection::OfTheSystem(),
                                m_Context.Lexicon, m_Context.Units,      ORVO_PRODUCT_NAME,
                                ORVO_MAKER_ADDRESS};
  ReportGenerator generator(services, selected->Template, m_TemplateList.Folder(), m_CreateViewModel(m_Context));
  Routine creating = generator.Create();
  co_await creating;
  // Known only once the report has been created, so the photo availability is worked out again
  // here.
  m_ContainsPhoto = generator.ContainsPhoto();
  UpdateAvailability();

  auto const files =
      std::make_shared<ReportFiles>(ReportFiles{.CachePath = m_CachePath,
                                                .SaveName = request.SaveName,
                                                .SaveFolder = m_Context.Storage.GetPath(Location::Measurements),
                                                .Format = request.Format,
                                                .Saving = noteOrigin,
                                                .KeepsCache = request.Signature.isEmpty()});
  // The job holds its own share of files, which therefore outlives this routine if OnExit stops it
  // during the writing.
  Routine writing = m_Context.Background.Finish([files, report = generator.Report()] { files->Write(*report); });
  co_await writing;
  m_ShowsSignedReport = !files->KeepsCache;
  if (m_ShowsSignedReport) m_SignedReport = {files->SavedPath, source};
  if (!files->SavedPath.isEmpty()) {
    // An Excel file does not count as saving the report, so it leaves m_SavedSource alone.
    if (request.Format == ReportFormat::Pdf) m_SavedSource = source;
    Log::Debug(MODULE, u"Copied generated report from  {0} to {1}", m_CachePath, files->SavedPath);
    m_Context.Host.AddFile(files->SavedPath);
    ShowMessage("ReportPage_SaveDialog_Header",
                Format(m_Context.Lexicon["ReportPage_SaveDialog_Body"], QFileInfo(files->SavedPath).fileName()));
  }
  // Without the check for an empty source, an unlocked session would count as saved as long as
  // m_SavedSource is empty too.
  SetIsSaved(!source.isEmpty() && source == m_SavedSource);
  Routine showing = m_Viewer.Show(files->Document);
  co_await showing;
}

void GenericReportPageVM::OnFailed(Request const& request) {
  m_Viewer.ClearPages();
  SetHasFailed(true);
  if (request.SaveName.isEmpty()) return;
  ShowMessage("ReportPage_NotSaved_Header", m_Context.Lexicon["ReportPage_NotSaved_Body"]);
  // RenderAll then makes the report once more without saving. If that fails too, SaveName is empty
  // and this method returns earlier, so the loop ends.
  m_ShouldUpdateReport = true;  // perhaps only the copy failed
}

}  // namespace Kavrel::Orvo

#include "programs/framework/ProgramHost.h"

#include <malloc.h>

#include <QCoreApplication>

#include "foundation/Log.h"
#include "foundation/ThreadHelper.h"
#include "gui/dialogs/Dialogs.h"
#include "gui/framework/Frame.h"
#include "platform/Files.h"
#include "programs/framework/Alerts.h"

namespace Kavrel::Orvo {

void ProgramHost::LoadProgram(ProgramType type) {
  try {
    Show(type);
  } catch (std::exception const& exception) {
    Log::Exception("ProgramHost", exception);
    if (type == ProgramType::MainMenu) throw;
    m_HasExited = true;  // it never started
    Close();
    m_Services->Sessions.DropSession();
    Show(ProgramType::MainMenu);
    bool const isDiskFull = dynamic_cast<FileError const*>(&exception) != nullptr;
    ShowAlert(*m_Services, qPrintable(EnumName(type)), isDiskFull ? "MainMenu_NotStored_Body" : "Program_NotStarted");
  }
}

void ProgramHost::Show(ProgramType type) {
  Close();
  auto const factory = m_Factories.find(type);
  if (factory == m_Factories.end()) throw std::invalid_argument(EnumName(type).toStdString() + " is not available");
  m_Running = factory->second(*m_Services);
  m_HasExited = false;
  m_Running->Prepare();
  m_Services->Frame.Root.SetViewModel(m_Running.get());
  m_Running->Start();
  m_Services->Sessions.FinishedLoading();
}

void ProgramHost::ExitProgram() {
  if (!m_Running || std::exchange(m_HasExited, true)) return;
  ClosePopups();  // close them first: what is being typed there still belongs to this measurement
  m_Running->Exit();
}

void ProgramHost::Close() {
  if (!m_Running) return;
  ExitProgram();
  ClearFrame();
  // Destroy the views first, because they read the program until then. Nested views take one round for each level.
  for (int depth = 0; depth < 10; ++depth) QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  m_Running.reset();
  // Scenes and pictures leave much free memory behind, which malloc would keep. A second later the window has freed its
  // share, too.
  auto const giveBack = [&threads = m_Services->Background] { threads.RunAsync([] { malloc_trim(0); }); };
  m_Services->Frames.Queue(giveBack, 1);
}

void ProgramHost::ClosePopups() const {
  m_Services->Dialogs.Popups.CloseWhere([](VM const& content) {
    auto const* const dialog = dynamic_cast<Dialog const*>(&content);
    return !dialog || dialog->Buttons.Count() > 1;
  });
}

void ProgramHost::ClearFrame() {
  m_Services->Frame.Focus.ClearAll();
  m_Services->Dialogs.MessageArea.SetActiveMessager(nullptr);
  ClosePopups();
  LayoutRootViewModel& root = m_Services->Frame.Root;
  for (auto const side : {LayoutRootViewModel::Left, LayoutRootViewModel::Right}) {
    root.CloseSidebar(side);
    root.GetSidebarVMForTarget(side).SetContentModel(nullptr);
  }
  root.SetTitle({});
  root.SetSubTitle({});
  root.SetWorkflow(nullptr);
  root.SetViewModel(nullptr);
}

}  // namespace Kavrel::Orvo

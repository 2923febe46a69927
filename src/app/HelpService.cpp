#include "app/HelpService.h"

#include <QCoreApplication>

#include "gui/dialogs/popups/PopupStack.h"
#include "gui/files/FileServices.h"
#include "gui/framework/frame/LayoutRootViewModel.h"
#include "gui/help/LogWindowViewModel.h"
#include "persistence/files/Storage.h"
#include "programs/framework/ProgramBase.h"

namespace Kavrel::Orvo {

HelpService::HelpService(FileServices const& services, LayoutRootViewModel& root, ProgramHost const& programs)
    : Manual(services.Background, QCoreApplication::applicationDirPath() + "/manual",
             services.Storage.GetPath(Location::Root) + "/Cache"),
      m_Window(services, Manual.ManualFolder()) {
  m_Subscriptions.push_back(
      Manual.SubscribePropertyChanged("IsManualInCache", [&root] { root.SetIsManualEnabled(true); }));
  m_Subscriptions.push_back(
      root.BookmarkRequested.Subscribe([this](QString const& bookmark) { m_Window.ShowHelp(bookmark); }));
  m_Subscriptions.push_back(root.ManualRequested.Subscribe([&root, &programs] {
    if (auto* const program = dynamic_cast<ProgramBase*>(programs.Running())) return program->OpenManual();
    root.ShowHelp({});
  }));
  m_Subscriptions.push_back(root.LogRequested.Subscribe([&services] {
    services.Popups.Close<LogWindowViewModel>();  // the error icon can be tapped over the popups
    services.Popups.Show(std::make_unique<LogWindowViewModel>(services.Lexicon));
  }));
}

}  // namespace Kavrel::Orvo

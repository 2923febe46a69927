#include "gui/help/ManualWindow.h"

#include <QGuiApplication>
#include <QScreen>
#include <QUrl>

#include "foundation/Log.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "gui/files/FileServices.h"
#include "gui/files/FullScreenWindowPlaceholder.h"
#include "gui/help/ManualVM.h"
#include "persistence/session/SessionManager.h"
#include "platform/Files.h"

namespace Kavrel::Orvo {

static bool ShowWebView(Host& host, QString const& address, QRect const& area) {
  return host.ShowWebViewDialog(address, area.x(), area.y(), area.width(), area.height(), false);
}

void ManualWindow::ShowHelp(QString const& bookmark) const {
  ConstructManual(bookmark, HTMLViewerType::SelfContained);
  BookmarkNotFoundDialog(bookmark);
}

void ManualWindow::ConstructManual(QString const& bookmark, HTMLViewerType viewer) const {
  QString const address = m_Manual.HelpManualURLForBookmark(bookmark, m_Services.Lexicon.CurrentLanguageCode());
  Log::Debug(MODULE, u"URL: {0}", address);
  if (address.isEmpty()) return m_Services.ShowAlert("LayoutRoot_Manual", "Manual_NotAvailable");
  if (viewer == HTMLViewerType::ViewOnly) return ShowWebViewInPopup(address);
  if (viewer == HTMLViewerType::ExternalBrowser &&
      ShowWebView(m_Services.Host, address, QGuiApplication::primaryScreen()->geometry().adjusted(10, 10, -10, -10))) {
    return m_Services.ShowAlert("Manual_Title", "Manual_InBrowser");
  }
  ShowOwnViewer(address);
}

void ManualWindow::ShowOwnViewer(QString const& address) const {
  try {
    auto viewer = std::make_unique<ManualVM>(QString::fromUtf8(ReadFile(QUrl(address).toLocalFile(), 16 << 20)));
    viewer->OpenLink(address);
    m_Services.Popups.Close<ManualVM>();
    m_Services.Popups.Show(std::move(viewer));
  } catch (FileError const& error) {
    Log::Exception(MODULE, error);
    m_Services.ShowAlert("LayoutRoot_Manual", "Manual_NotAvailable");
  }
}

void ManualWindow::ShowWebViewInPopup(QString const& address) const {
  auto content = std::make_unique<FullScreenWindowPlaceholder>();
  FullScreenWindowPlaceholder* const placeholder = content.get();
  auto const open = [this, placeholder, address] {
    if (ShowWebView(m_Services.Host, address, placeholder->Area().toRect())) return;
    placeholder->RequestClose();
    ShowOwnViewer(address);
  };
  QObject::connect(placeholder, &FullScreenWindowPlaceholder::AreaChanged, placeholder, open, Qt::SingleShotConnection);
  m_Services.Popups.Show(std::move(content), [&host = m_Services.Host] { host.CloseWebViewDialog(); });
}

void ManualWindow::BookmarkNotFoundDialog(QString const& bookmark) const {
  if (!m_Services.Sessions.IsDeveloperMode() || bookmark.isEmpty()) return;
  QStringList const valid = m_Manual.GetValidHelpManualBookmarks();
  if (valid.contains(bookmark)) return;
  Log::Error(MODULE, u"\"{0}\" bookmark was not found in alias file\nAvailable bookmarks = \"{1}\"", bookmark,
             valid.join(", "));
  AlertDialogBuilder(m_Services.Popups)
      .Title(m_Services.Lexicon["Manual_Title"])
      .Message(Format(m_Services.Lexicon["Manual_BookmarkNotFound"], bookmark))
      .Show();
}

}  // namespace Kavrel::Orvo

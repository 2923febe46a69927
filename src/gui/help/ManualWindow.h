#pragma once

#include "persistence/files/HelpManual.h"

namespace Kavrel::Orvo {

struct FileServices;

// SelfContained is our own viewer. The other two need a web view of the host; without one, ours is shown.
enum class HTMLViewerType { ViewOnly, SelfContained, ExternalBrowser };

// Opens the unpacked manual. Views and programs reach it through LayoutRootViewModel::ShowHelp.
class ManualWindow {
 public:
  static constexpr char const* MODULE = "ManualWindow";

  ManualWindow(FileServices const& services, QString const& manualFolder)
      : m_Services(services), m_Manual(manualFolder) {}

  // An empty or unknown bookmark opens the manual at its start. In developer mode an unknown one is reported too.
  void ShowHelp(QString const& bookmark) const;
  void ConstructManual(QString const& bookmark, HTMLViewerType viewer) const;

 private:
  void BookmarkNotFoundDialog(QString const& bookmark) const;
  void ShowOwnViewer(QString const& address) const;
  void ShowWebViewInPopup(QString const& address) const;

  FileServices const& m_Services;
  HelpManual m_Manual;
};

}  // namespace Kavrel::Orvo

#pragma once

#include <QStringList>
#include <functional>

namespace Kavrel::Orvo {

class FrameLoop;
class Host;
class LayoutRootViewModel;
class Lexicon;
class PopupStack;
class SessionManager;
class SettingsManager;
class Storage;
class ThreadHelper;
class UnitAndResolutionHandler;

// Lets the user choose the photos of a report. `current` holds the local paths of the attachments that the report shows
// now; `confirmed` is called with the full paths of the new choice, and not at all when the user cancels.
using PhotoSelector = std::function<void(QStringList const& current, std::function<void(QStringList)> confirmed)>;

// The folder of the templates that come with the application.
QString PackagedTemplateFolder();

// The services used by report view models and report pages. All of them outlive the reports.
struct ReportContext {
  FrameLoop& Frames;
  ThreadHelper& Background;
  Orvo::Host& Host;
  Orvo::Lexicon& Lexicon;
  UnitAndResolutionHandler& Units;
  SettingsManager& Settings;
  Orvo::Storage const& Storage;
  SessionManager& Sessions;
  LayoutRootViewModel& Root;
  PopupStack& Popups;
  QString TemplateFolder = PackagedTemplateFolder();
  // Null: not available.
  PhotoSelector SelectPhotos{};
  std::function<void(QStringList const& paths)> Share{};
};

}  // namespace Kavrel::Orvo

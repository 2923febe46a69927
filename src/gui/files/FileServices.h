#pragma once

#include "cloud/ICirraneFacade.h"
#include "email/IEmailService.h"
#include "gui/files/share/ShareService.h"

namespace Kavrel::Orvo {

class Lexicon;
class PopupStack;
class SessionManager;
class ThreadHelper;

// What the file manager, the image selector and the sharing dialogs use. The application has one. Their popups may
// outlive it at shutdown, so their destructors must not use it.
struct FileServices {
  FrameLoop& Frames;
  ThreadHelper& Background;
  Orvo::Host& Host;
  Orvo::Lexicon const& Lexicon;
  SettingsManager& Settings;
  Orvo::Storage const& Storage;
  SessionManager const& Sessions;
  PopupStack& Popups;
  IEmailService& Email;
  ICirraneFacade& Cloud;
  // Feedback goes to this address, with these lines about the system.
  QString SupportAddress{};
  QString SystemSummary{};

  FileMetaReader Meta{};  // shared, so that a list opens quickly the second time
  ShareService Sharing{*this};

  // The texts are lexicon keys.
  void ShowAlert(char const* titleKey, char const* messageKey) const;
};

}  // namespace Kavrel::Orvo

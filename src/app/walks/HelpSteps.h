#pragma once

#include "app/walks/FileSteps.h"
#include "gui/help/ManualVM.h"

namespace Kavrel::Orvo {

// Taps the help button and closes the manual again. Returns where it opened, as "Chapter: Section".
inline std::string HelpSection(AppWindow& app) {
  FileSteps const popups(app);
  app.TapText("Help");
  app.Until([&] { return popups.Popup<ManualVM>() != nullptr; }, "the manual");
  ManualVM const& manual = *popups.Popup<ManualVM>();
  QString const chapter = manual.Chapters().value(manual.ChapterIndex());
  QString const section = manual.SectionIndex() < 0 ? QString() : manual.Sections.At(manual.SectionIndex())->Title();
  app.TapText("Close");
  app.Run(PopupStack::FadeTime + 0.1);
  return (chapter + ": " + section).toStdString();
}

}  // namespace Kavrel::Orvo

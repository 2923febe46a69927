#include "app/CloseGuard.h"

#include "app/tests/AppWindow.h"
#include "gui/dialogs/popups/Dialog.h"
#include "platform/Files.h"

namespace Kavrel::Orvo {
namespace {

// The copy waits for an answer, as it would for a slow stick.
TEST(CloseGuard, TheWindowStaysOpenWhileFilesAreCopied) {
  QTemporaryDir const folder, stick;
  qputenv("ORVO_USB_FOLDER", stick.path().toLocal8Bit());
  AppWindow app(folder.path());
  CloseGuard const guard(app.Application, *app.Window);
  QString const report = folder.filePath("Measurements/Pump.pdf");
  WriteFile(report, "new");
  QDir(stick.path()).mkdir("Kavrel");
  WriteFile(stick.filePath("Kavrel/Pump.pdf"), "old");
  app.Application.Files.Sharing.CopyToUsb({report});

  auto const& popups = app.Application.Dialogs.Popups;
  app.Until([&] { return popups.List().size() == 2u; }, "the question");
  for (int tap = 0; tap < 2; ++tap) {
    app.Window->close();
    app.Run(0.5);
    EXPECT_TRUE(app.Window->isVisible());
    EXPECT_EQ(popups.List().size(), 3u);  // the copy, its question and the reason
  }
  app.Picture("closing-while-copying");
  popups.List().back()->Close();
  app.TapText("Replace");
  app.Until([&] { return !app.Window->isVisible(); }, "the window to close");
  EXPECT_EQ(ReadFile(stick.filePath("Kavrel/Pump.pdf"), 10), "new");
  qunsetenv("ORVO_USB_FOLDER");
}

TEST(CloseGuard, TheWindowStaysOpenUntilTheMeasurementIsStored) {
  for (bool const isFinished : {true, false}) {
    QTemporaryDir const folder;
    AppWindow app(folder.path());
    CloseGuard const guard(app.Application, *app.Window);
    app.Tap("mainmenu/values");
    app.Element("values/placeA/11111");
    auto& sessions = app.Application.Sessions;
    sessions.CurrentSession()->SetName("Pump");
    if (isFinished) sessions.LockAndSave({}, [](std::exception_ptr const&) {});

    app.Window->close();
    EXPECT_TRUE(app.Window->isVisible());
    app.Until([&] { return !app.Window->isVisible(); }, "the window to close");
    EXPECT_TRUE(QFile::exists(folder.filePath(isFinished ? "Measurements/Pump.zip" : "Temp/Values.xml")));
  }
}

TEST(CloseGuard, ADialogCannotFinishTheMeasurementThatIsBeingLeft) {
  QTemporaryDir const folder;
  AppWindow app(folder.path());
  CloseGuard const guard(app.Application, *app.Window);
  app.Tap("mainmenu/values");
  app.Element("values/placeA/11111");
  app.Application.Sessions.CurrentSession()->SetName("Pump");
  dynamic_cast<ProgramBase*>(app.Application.Programs.Running())->ShowFinalizeMeasurementCommand()->Execute();
  app.Run(0.5);

  app.Window->close();
  app.Until([&] { return app.Application.Sessions.IsStoring(); }, "the measurement to be stored");
  EXPECT_TRUE(app.Application.Dialogs.Popups.List().empty());
  app.Until([&] { return !app.Window->isVisible(); }, "the window to close");
}

}  // namespace
}  // namespace Kavrel::Orvo

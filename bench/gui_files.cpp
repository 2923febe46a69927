// Opens the file manager with 2,000 measurements in the real window. Goals: the rows are on screen in under 1 s, the
// second time in under 0.2 s, and the window stays responsive. Run it with tools/with-screen.

#include <QGuiApplication>
#include <QQmlApplicationEngine>
#include <QQuickWindow>
#include <QTemporaryDir>
#include <cstdio>

#include "app/MainApplication.h"
#include "gui/files/list/FileManagerVM.h"
#include "programs/menu/MainMenuViewModel.h"

using namespace Kavrel::Orvo;

int main(int argc, char** argv) {
  QGuiApplication const qt(argc, argv);
  QTemporaryDir const folder;
  Clock const clock;
  Host host;
  FrameLoop frames(clock);
  MainApplication application(clock, host, frames, folder.path());
  application.Sessions.StartSession(ProgramType::Shaft);
  application.Sessions.LockAndSave({});
  application.Sessions.DropSession();
  QFileInfo const first = application.Storage.GetFileList({"*.zip", Location::Measurements}).at(0);
  for (int i = 1; i < 2000; ++i) QFile::copy(first.filePath(), first.path() + QString("/Pump %1.zip").arg(i));

  QQmlApplicationEngine engine;
  application.Frame.ProvideTo(engine);
  application.Dialogs.ProvideTo(engine);
  application.Start();
  frames.Start();
  engine.load(QUrl("qrc:/qt/qml/Orvo/App/RootWindow.qml"));
  auto& window = dynamic_cast<QQuickWindow&>(*engine.rootObjects().value(0));
  auto& menu = dynamic_cast<Menu::MainMenuViewModel&>(*application.Programs.Running());

  double lastFrame = 0, longestFrame = 0;
  auto const ticks = frames.Frame.Subscribe([&] {
    longestFrame = std::max(longestFrame, clock.Seconds() - lastFrame);
    lastFrame = clock.Seconds();
  });
  for (char const* const time : {"first", "second", "third"}) {
    for (double const end = clock.Seconds() + 1; clock.Seconds() < end;)
      qt.processEvents(QEventLoop::WaitForMoreEvents);
    double const start = lastFrame = clock.Seconds();
    longestFrame = 0;
    menu.StateMachine().SendEvent(Menu::MainMenuFSMEvent::FileMgr);
    FileListVM const& list = dynamic_cast<FileManagerVM&>(*application.Dialogs.Popups.List().back()->Content()).List;
    while (list.IsLoading()) qt.processEvents(QEventLoop::WaitForMoreEvents);
    window.grabWindow();
    std::printf("%s time: %d rows after %.3f s, longest frame %.3f s\n", time, list.FileItems.Count(),
                clock.Seconds() - start, std::max(longestFrame, clock.Seconds() - lastFrame));
    application.Dialogs.Popups.CloseAll();
  }
  application.Shutdown();
}

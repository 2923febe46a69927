// Opens the file manager with 2,000 measurements in the real window. Goals: the rows are on screen in under 1 s, the
// second time in under 0.2 s, and the window stays responsive. Then copies them to a stick, which is quick the second
// time, too. Run it with tools/with-screen.

#include "BenchApplication.h"
#include "gui/files/list/FileManagerVM.h"
#include "programs/menu/MainMenuViewModel.h"

using namespace Kavrel::Orvo;

int main(int argc, char** argv) {
  BenchApplication bench(argc, argv);
  MainApplication& application = bench.Application;
  application.Sessions.StartSession(ProgramType::Shaft);
  application.Sessions.LockAndSave({});
  application.Sessions.DropSession();
  QFileInfo const first = application.Storage.GetFileList({"*.zip", Location::Measurements}).at(0);
  for (int i = 1; i < 2000; ++i) QFile::copy(first.filePath(), first.path() + QString("/Pump %1.zip").arg(i));

  auto& window = bench.Window();
  auto& menu = dynamic_cast<Menu::MainMenuViewModel&>(*application.Programs.Running());

  double lastFrame = 0, longestFrame = 0;
  auto const ticks = application.Frames.Frame.Subscribe([&] {
    longestFrame = std::max(longestFrame, bench.Seconds() - lastFrame);
    lastFrame = bench.Seconds();
  });
  for (char const* const time : {"first", "second", "third"}) {
    RunFor(1);
    double const start = lastFrame = bench.Seconds();
    longestFrame = 0;
    menu.StateMachine().SendEvent(Menu::MainMenuFSMEvent::FileMgr);
    FileListVM const& list = dynamic_cast<FileManagerVM&>(*application.Dialogs.Popups.List().back()->Content()).List;
    RunUntil([&] { return !list.IsLoading(); });
    window.grabWindow();
    std::printf("%s time: %d rows after %.3f s, longest frame %.3f s\n", time, list.FileItems.Count(),
                bench.Seconds() - start, std::max(longestFrame, bench.Seconds() - lastFrame));
    application.Dialogs.Popups.CloseAll();
  }

  QTemporaryDir const stick;
  qputenv("ORVO_USB_FOLDER", stick.path().toUtf8());
  QStringList paths;
  for (QFileInfo const& file : application.Storage.GetFileList({"*.zip", Location::Measurements})) {
    QFile old(paths.emplace_back(file.filePath()));
    if (old.open(QFile::ReadOnly)) old.setFileTime(first.lastModified().addDays(-9), QFile::FileModificationTime);
  }
  ShareService& sharing = application.Files.Sharing;
  for (char const* const time : {"first", "second", "third"}) {
    double const start = bench.Seconds();
    sharing.CopyToUsb(paths);
    RunUntil([&] { return !sharing.IsCopying(); });
    std::printf("%s copy: %.2f s\n", time, bench.Seconds() - start);
  }
}

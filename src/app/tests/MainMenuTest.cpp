#include "app/tests/AppWindow.h"
#include "programs/framework/ProgramBase.h"
#include "testing/MessageCatcher.h"

namespace Kavrel::Orvo {
namespace {

struct Page : ProgramBase {
  using ProgramBase::ProgramBase;
  QString ProgramName() const override { return "ValuesProgram"; }
  void Start() override {}
  void Exit() override { IsExited = true; }
  ~Page() override { EXPECT_TRUE(IsExited); }
  bool IsExited = false;
};

TEST(MainMenu, ATileStartsItsProgramAndHomeLeadsBack) {
  QTemporaryDir folder;
  MessageCatcher messages;
  {
    AppWindow app(folder.path());
    app.Picture("menu");
    ProgramHost& programs = app.Application.Programs;
    programs.Add<Page>(ProgramType::Values);
    programs.LoadProgram(ProgramType::MainMenu);
    app.Tap("mainmenu/values");
    app.Until([&] { return dynamic_cast<Page*>(programs.Running()); }, "the program");
    app.Picture("program");
    EXPECT_EQ(app.Application.DeviceManager.ActiveProgram->ProgramName, "ValuesProgram");
    EXPECT_EQ(app.Application.Frame.Root.Title(), "Values");
    dynamic_cast<Page*>(programs.Running())->HomeCommand()->Execute();
    app.Element("mainmenu/values");
    EXPECT_EQ(app.Application.Frame.Root.Title(), "");
    app.Tap("mainmenu/values");
    app.Until([&] { return dynamic_cast<Page*>(programs.Running()); }, "the program again");
  }
  EXPECT_EQ(messages.Lines().join('\n').toStdString(), "");
}

}  // namespace
}  // namespace Kavrel::Orvo

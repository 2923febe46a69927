#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QPromise>

#include "gui/framework/DelegateCommand.h"
#include "gui/framework/tests/LoggingVM.h"
#include "testing/WaitUntil.h"

namespace Kavrel::Orvo {
namespace {

TEST(DelegateCommand, ExecuteRunsAlsoWhileCanExecuteIsFalse) {
  int runs = 0;
  bool isStill = false;
  DelegateCommand command([&] { ++runs; }, [&] { return isStill; });
  int asked = 0;
  QObject::connect(&command, &Command::CanExecuteChanged, [&] { ++asked; });

  EXPECT_FALSE(command.CanExecute());
  command.Execute();
  isStill = true;
  command.FireCanExecuteChanged();

  EXPECT_TRUE(command.CanExecute());
  EXPECT_EQ(runs, 1);
  EXPECT_EQ(asked, 1);
  EXPECT_TRUE(DelegateCommand([] {}).CanExecute(7));
}

TEST(DelegateCommand, CatchesAnExceptionOfItsAction) {
  DelegateCommand command([] { throw std::runtime_error("disk full"); });
  EXPECT_NO_THROW(command.Execute());
}

TEST(AsyncRelayCommand, RunsOnceAtATimeAndRecoversFromAFailure) {
  int starts = 0;
  QPromise<void> work;
  AsyncRelayCommand command([&] {
    ++starts;
    work = QPromise<void>();
    work.start();
    return work.future();
  });

  command.Execute();
  command.Execute();
  EXPECT_EQ(starts, 1);
  EXPECT_FALSE(command.CanExecute());

  work.setException(std::make_exception_ptr(std::runtime_error("no link")));
  work.finish();
  WaitUntil([&] { return command.CanExecute(); }, "the end of the work");
  command.Execute();
  EXPECT_EQ(starts, 2);

  work = QPromise<void>();  // cancels the future
  for (int i = 0; i < 10; ++i) QCoreApplication::processEvents();
  EXPECT_TRUE(command.CanExecute());
}

class Program : public ViewModelBase {
 public:
  bool Show(VM* page) { return SetViewModel(m_Current, page, "Current"); }
  bool HasProperty(QLatin1StringView name) const override { return name == u"Current"; }

 private:
  VM* m_Current = nullptr;
};

TEST(ViewModelBase, RaisesANewPageThenLeavesTheOldAndEntersTheNew) {
  QStringList log;
  LoggingVM a("a", log);
  LoggingVM b("b", log);
  Program program;
  auto const observer = program.SubscribePropertyChanged([&](auto&, QLatin1StringView name) { log << name; });

  EXPECT_TRUE(program.Show(&a));
  EXPECT_FALSE(program.Show(&a));
  EXPECT_TRUE(program.Show(&b));
  EXPECT_TRUE(program.Show(nullptr));

  EXPECT_EQ(log, QStringList({"Current", "a enters", "Current", "a leaves", "b enters", "Current", "b leaves"}));
}

class ListeningPage : public ViewModelBase {
 public:
  void OnEnter() override {
    WhileShown(Source, &Command::CanExecuteChanged, [this] { ++Heard; });
  }
  DelegateCommand Source{[] {}};
  int Heard = 0;
};

TEST(ViewModelBase, ListensToASignalOnlyWhileItIsShown) {
  ListeningPage page;
  for (int visit = 1; visit <= 2; ++visit) {
    page.OnEnter();
    page.Source.FireCanExecuteChanged();
    page.OnExit();
    page.Source.FireCanExecuteChanged();
    EXPECT_EQ(page.Heard, visit);
  }
}

}  // namespace
}  // namespace Kavrel::Orvo

#include <fcntl.h>
#include <spawn.h>
#include <sys/ptrace.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <system_error>

#include "persistence/tests/OpenMeasurement.h"

namespace Kavrel::Orvo {
namespace {

bool ChangesFiles(decltype(__ptrace_syscall_info::entry) const& call) {
  switch (call.nr) {
    case SYS_write:
    case SYS_writev:
      return call.args[0] > STDERR_FILENO;
    case SYS_openat:
      return call.args[2] & (O_CREAT | O_TRUNC);
#ifdef SYS_rename
    case SYS_rename:
    case SYS_unlink:
    case SYS_mkdir:
    case SYS_link:
#endif
    case SYS_renameat:
    case SYS_renameat2:
    case SYS_unlinkat:
    case SYS_mkdirat:
    case SYS_linkat:
    case SYS_pwrite64:
    case SYS_ftruncate:
    case SYS_sendfile:
    case SYS_copy_file_range:
      return true;
    default:
      return false;
  }
}

// Names the folder to the process in which the work of the test runs.
constexpr char const* kWorkFolder = "ORVO_INTERRUPTED_SAVE";

// To be called by the work as soon as its calls count.
void BeginToBeTraced() {
  ptrace(PTRACE_TRACEME, 0, nullptr, nullptr);
  raise(SIGSTOP);
}

// Runs the work of the current test in a process of its own and, from `BeginToBeTraced()` on, calls `look` just before
// each call of its threads that changes a file: the files then are as the end of the process by force would leave them.
// The process is started anew: a copy of this one would lack the threads that hold its locks, and could wait for ever.
void RunStepByStep(QString const& folder, std::function<void()> const& look) {
  testing::TestInfo const& test = *testing::UnitTest::GetInstance()->current_test_info();
  std::string program = "/proc/self/exe";
  std::string filter = std::string("--gtest_filter=") + test.test_suite_name() + '.' + test.name();
  char* arguments[] = {program.data(), filter.data(), nullptr};
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
  qputenv(kWorkFolder, folder.toUtf8());
  pid_t child = 0;
  int const error = posix_spawn(&child, program.c_str(), &files, nullptr, arguments, environ);
  qunsetenv(kWorkFolder);
  posix_spawn_file_actions_destroy(&files);
  if (error) throw std::system_error(error, std::generic_category(), "the process under test did not start");
  int status = 0;
  waitpid(child, &status, 0);
  if (!WIFSTOPPED(status)) throw std::runtime_error("the process under test did not begin");
  ptrace(PTRACE_SETOPTIONS, child, nullptr, PTRACE_O_TRACESYSGOOD | PTRACE_O_EXITKILL | PTRACE_O_TRACECLONE);
  ptrace(PTRACE_SYSCALL, child, nullptr, 0);
  while (true) {
    pid_t const thread = waitpid(-1, &status, __WALL);
    if (!WIFSTOPPED(status)) {
      if (thread == child) break;
      continue;
    }
    __ptrace_syscall_info info{};
    if (WSTOPSIG(status) == (SIGTRAP | 0x80)) ptrace(PTRACE_GET_SYSCALL_INFO, thread, sizeof info, &info);
    if (info.op == PTRACE_SYSCALL_INFO_ENTRY && ChangesFiles(info.entry)) look();
    ptrace(PTRACE_SYSCALL, thread, nullptr, 0);  // no signal but those of the tracing is expected
  }
  EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 0);
}

struct Interrupted {
  char const* Name;
  std::function<void(OpenMeasurement&)> Prepare;  // the state before
  std::function<void(OpenMeasurement&)> Save;     // is cut short
};

class InterruptedSave : public testing::TestWithParam<Interrupted> {};

// Opens everything that the user would find. Each file must be whole.
void ExpectAMeasurement(QString const& folder, int number) {
  OpenMeasurement app(folder);
  QFileInfoList files = QDir(app.Path("Measurements")).entryInfoList({"*.zip"}, QDir::Files);
  EXPECT_EQ(QDir(app.Path("Measurements")).entryList(QDir::Files).size(), files.size()) << "leftovers";
  files += app.Files.GetMeasurementFilesOfType(Location::Temp, ProgramType::Values, false);
  EXPECT_FALSE(files.isEmpty()) << "ended at write " << number;
  for (QFileInfo const& file : files) {
    SCOPED_TRACE(file.fileName().toStdString() + " after the end at write " + std::to_string(number));
    ASSERT_TRUE(app.Sessions.LoadSession(file.filePath()).Successful());
    EXPECT_TRUE(app.Current().Notes() == "old" || app.Current().Notes() == "new");
    EXPECT_EQ(app.Content("/values/data.csv"), "1,2,3\n");
    EXPECT_EQ(app.Content("/Media/A.jpg"), "photo");
    EXPECT_EQ(app.Content("/Media/B.jpg"), app.Current().Notes() == "new" ? "another" : QByteArray());
  }
}

void ChangeAndSave(Interrupted const& test, QString const& folder) {
  OpenMeasurement app(folder);
  QString const finished = app.Path("Measurements/Pump.zip");
  app.Sessions.LoadSession(QFile::exists(finished) ? finished : app.Path("Temp/Values.xml"));
  BeginToBeTraced();
  app.Current().AddMedia(app.Path("Media/B.jpg"));
  app.Current().SetNotes("new");
  test.Save(app);
}

TEST_P(InterruptedSave, LeavesTheOldOrTheNewMeasurement) {
  if (qEnvironmentVariableIsSet(kWorkFolder)) {
    ChangeAndSave(GetParam(), qEnvironmentVariable(kWorkFolder));
    _exit(HasFailure());
  }
  QTemporaryDir const place("/dev/shm/interrupted-XXXXXX");  // in memory, since all of this syncs a lot
  QString const folder = place.filePath("application");
  {
    OpenMeasurement app(folder);
    app.Sessions.StartSession(ProgramType::Values);
    app.Current().SetName("Pump");
    app.Current().SetNotes("old");
    app.Attach("/values/data.csv", "1,2,3\n");
    app.Current().AddMedia(app.Write("Media/A.jpg", "photo"));
    app.Write("Media/B.jpg", "another");
    GetParam().Prepare(app);
  }
  int count = 0;
  auto const left = [&](int number) { return place.filePath(QString::number(number)).toStdString(); };
  auto const keep = [&] {
    ++count;
    std::error_code error;
    do {  // another thread may just be renaming a file
      std::filesystem::remove_all(left(count));
      std::filesystem::copy(folder.toStdString(), left(count), std::filesystem::copy_options::recursive, error);
    } while (error == std::errc::no_such_file_or_directory);
    EXPECT_FALSE(error) << error.message();
  };
  RunStepByStep(folder, keep);
  keep();
  EXPECT_GT(count, 10);
  // Documents hold absolute paths: each state is checked in the folder where it was made.
  for (int number = 1; number <= count && !HasFailure(); ++number) {
    QDir(folder).removeRecursively();
    std::filesystem::rename(left(number), folder.toStdString());
    ExpectAMeasurement(folder, number);
  }
}

void SaveRunning(OpenMeasurement& app) { app.Sessions.Save(); }
void Finish(OpenMeasurement& app) { app.Sessions.LockAndSave("A7"); }
void Unlock(OpenMeasurement& app) {
  app.Sessions.Unlock();
  app.Sessions.CompleteAutoSave();
}

INSTANTIATE_TEST_SUITE_P(, InterruptedSave,
                         testing::Values(Interrupted{"Running", SaveRunning, SaveRunning},
                                         Interrupted{"Finishing", SaveRunning, Finish},
                                         Interrupted{"Unlocking", Finish, Unlock}),
                         [](auto const& test) { return test.param.Name; });

}  // namespace
}  // namespace Kavrel::Orvo

#pragma once

#include <gtest/gtest.h>

#include <QRegularExpression>
#include <QTemporaryDir>

#include "persistence/document/StraightnessPart.h"
#include "persistence/document/ValuesPart.h"
#include "persistence/session/SessionManager.h"
#include "platform/Files.h"
#include "testing/ScriptedHost.h"

namespace Kavrel::Orvo {

// An application's data folder with everything that sessions need.
class OpenMeasurement : public IProgramHost {
 public:
  explicit OpenMeasurement(QString const& folder) : Folder(folder) {}

  QString Folder;
  ManualClock Time;
  FrameLoop Frames{Time};
  ConfigManager Config{Folder};
  UnitAndResolutionHandler Units;
  TestLexicon Texts{{{"Values", "Values"}, {"Shaft", "Shaft alignment"}}};
  SettingsManager Settings{Config, Units, Texts};
  ScriptedHost Unit;
  Storage Files{Folder, Settings, Unit, [] { return QString(); }};
  SessionManager Sessions{Frames, Files, Settings, Texts, Unit, *this};

  void LoadProgram(ProgramType program) override { Loaded = program; }
  void ExitProgram() override {
    if (OnExit) OnExit();
  }
  std::optional<ProgramType> Loaded;
  std::function<void()> OnExit;

  Session& Current() { return *Sessions.CurrentSession(); }
  MeasurementStorage& Document() { return Current().Measurement; }

  // Runs one frame after so many seconds.
  void Wait(double seconds) {
    Time.Advance(seconds);
    Frames.Step();
  }

  QString Path(QString const& name) const { return Folder + '/' + name; }
  QString Write(QString const& name, QByteArray const& content) const {
    QDir().mkpath(QFileInfo(Path(name)).path());
    WriteFileSafely(Path(name), content);
    return Path(name);
  }
  QString Attach(QString const& localPath, QByteArray const& content) {
    FileRef const file = Current().LinkAttachment(localPath);
    WriteFileSafely(file.PhysicalPath, content);
    return file.PhysicalPath;
  }
  // Of an attached file of the open measurement; null when it isn't there.
  QByteArray Content(QString const& localPath) {
    auto const file = Current().GetAttachmentFileRef(localPath);
    return file && QFile::exists(file->PhysicalPath) ? ReadFile(file->PhysicalPath, 1 << 20) : QByteArray();
  }
};

struct SessionFixture : testing::Test {
  QTemporaryDir Folder;
  OpenMeasurement App{Folder.path()};
};

}  // namespace Kavrel::Orvo

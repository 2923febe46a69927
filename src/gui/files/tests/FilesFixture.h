#pragma once

#include <gmock/gmock.h>

#include <QCoreApplication>
#include <QTemporaryDir>
#include <thread>

#include "cloud/tests/UnpairedCirraneFacade.h"
#include "foundation/AssetsManager.h"
#include "foundation/ThreadHelper.h"
#include "gui/dialogs/popups/Dialog.h"
#include "gui/dialogs/popups/PopupStack.h"
#include "gui/files/list/FileListVM.h"
#include "persistence/session/SessionManager.h"
#include "platform/Files.h"
#include "testing/Printers.h"
#include "testing/WaitUntil.h"

namespace Kavrel::Orvo {

// The file services without a window, with a folder as the stick, and a cloud and a mail service that tests script.
class FilesFixture : public testing::Test, public IProgramHost {
 protected:
  struct ScriptedCloud : UnpairedCirraneFacade {
    bool IsPaired() const override { return true; }
    std::vector<CirraneFileInfo> Files() const override { return Stored; }
    void GetFileAsync(QUuid const&, QString const& path, std::function<void(bool)> const& done) override {
      WriteFile(path, "from the cloud");
      done(IsWorking);
    }
    std::vector<CirraneFileInfo> Stored;
    bool IsWorking = true;
  };
  struct ScriptedEmail : IEmailService {
    bool IsSetUp() const override { return true; }
    qint64 AttachmentsSizeLimit() const override { return 20 << 20; }
    bool IsValidEmail(QString const& address) const override { return address.contains('@'); }
    std::unique_ptr<IEmailOperation> SendEmailAsync(EmailMessage const& message, Handler handler) override {
      Message = message;
      Complete = handler;
      return nullptr;
    }
    EmailMessage Message;
    Handler Complete;
  };

  void LoadProgram(ProgramType) override {}
  void ExitProgram() override {}

  void Until(std::function<bool()> const& condition, char const* what) {
    WaitUntil(condition, what, [this] {
      Time.Advance(0.05);
      Frames.Step();
      QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    });
  }
  // Waits until the newest popup is a T.
  template <class T>
  T& Popup() {
    auto const top = [this] {
      return Popups.List().empty() ? nullptr : dynamic_cast<T*>(Popups.List().back()->Content());
    };
    Until([&] { return top() != nullptr; }, T::staticMetaObject.className());
    return *top();
  }
  // Presses a button of the next dialog, and returns "title|message".
  QString Answer(QString const& button) {
    Dialog& dialog = Popup<Dialog>();
    for (auto const& info : dialog.Buttons) {
      if (info->Text != button) continue;
      info->Action->Execute();
      return dialog.Title() + '|' + dialog.Message();
    }
    throw std::runtime_error("No such button in: " + dialog.Title().toStdString());
  }

  QString Write(Location location, QString const& name, QByteArray const& content = "content") {
    QString const path = Storage.GetPath(location) + '/' + name;
    QDir().mkpath(QFileInfo(path).path());
    WriteFile(path, content);
    return path;
  }
  // A finished measurement, in the file <name>.zip.
  QString Measurement(QString const& name, ProgramType program, QString const& label = {}) {
    Sessions.StartSession(program);
    Sessions.CurrentSession()->SetName("new");
    Sessions.LockAndSave(label);
    Sessions.DropSession();
    QFileInfo const file = Storage.GetFileList({"new*.zip", Location::Measurements}).at(0);
    QString const path = file.path() + '/' + name + ".zip";
    QFile::rename(file.filePath(), path);
    return path;
  }
  QStringList Names(FileListVM& list) {
    Until([&] { return !list.IsLoading(); }, "the list");
    QStringList names;
    for (FileItemVM const* const row : list.FileItems.Rows()) names << row->File.Name;
    return names;
  }
  FileItemVM* Row(FileListVM& list, QString const& name) { return list.FileItems.Rows().at(Names(list).indexOf(name)); }

  QTemporaryDir Folder;
  QTemporaryDir Stick;
  QString UsbFolder = Stick.path();
  ManualClock Time;
  FrameLoop Frames{Time};
  Orvo::Host Host;
  Lexicon Texts{AssetsManager::Folder() + "/texts", "en-us"};
  UnitAndResolutionHandler Units;
  ConfigManager Config{Folder.path()};
  SettingsManager Settings{Config, Units, Texts};
  Orvo::Storage Storage{Folder.path(), Settings, Host,
                        [this] { return QDir(UsbFolder).exists() ? UsbFolder : QString(); }};
  PopupStack Popups{Texts, Frames};
  ThreadHelper Background{Frames};
  SessionManager Sessions{Frames, Storage, Settings, Texts, Host, *this};
  ScriptedEmail Email;
  ScriptedCloud Cloud;
  FileServices Files{Frames, Background,           Host,     Texts, Settings, Storage, Sessions, Popups, Email,
                     Cloud,  "help@maker.example", "Model 7"};
};

}  // namespace Kavrel::Orvo

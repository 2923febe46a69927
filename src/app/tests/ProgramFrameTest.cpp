#include "app/tests/AppWindow.h"
#include "gui/dialogs/popups/Dialog.h"
#include "persistence/files/FileMeta.h"
#include "programs/framework/dialogs/NotesVM.h"
#include "programs/framework/dialogs/SessionDialogs.h"
#include "programs/framework/tests/EmptyProgram.h"

namespace Kavrel::Orvo {
namespace {

// What every program offers in its menu.
class ProgramFrameTest : public testing::Test {
 protected:
  ProgramFrameTest() {
    App.Application.Programs.Add<EmptyProgram>(ProgramType::Values);
    App.Application.Sessions.StartSession(ProgramType::Values);
    App.Application.Programs.LoadProgram(ProgramType::Values);
  }

  ProgramBase& Program() { return dynamic_cast<ProgramBase&>(*App.Application.Programs.Running()); }
  template <class T>
  T& Popup() {
    App.Run(0.5);
    return dynamic_cast<T&>(*App.Application.Dialogs.Popups.List().back()->Content());
  }
  QFileInfoList Finished() const { return App.Application.Storage.GetFileList({"*.zip", Location::Measurements}); }

  QTemporaryDir Folder;
  AppWindow App{Folder.path()};
};

TEST_F(ProgramFrameTest, AMeasurementIsFinishedUnderItsNameAndUnlockedAgain) {
  App.Application.Frame.Root.MenuVM()->setProperty("IsOpen", true);
  App.Picture("program-menu");
  App.Application.Frame.Root.MenuVM()->setProperty("IsOpen", false);

  App.Tap("root/padlock");
  auto& complete = Popup<CompleteDialogVM>();
  complete.SetName("   ");
  EXPECT_FALSE(complete.FinalizeMeasurementCommand()->CanExecute());
  // Without the point, "3.2" would be another machine.
  for (auto const& [name, stored] : {std::pair("Pümp #3/A", "Pümp 3_A"),
                                     {"P-101/2", "P-101_2"},
                                     {"Fans 1+2&3", "Fans 1_2_3"},
                                     {"Fans 1,2:3", "Fans 1_2_3"},
                                     {"Pump 3, left", "Pump 3 left"},
                                     {"No. 7", "No 7"}}) {
    complete.SetName(name);
    EXPECT_EQ(complete.Name(), stored);
    complete.SetName("");
    for (QChar const typed : QString(name)) complete.SetName(complete.Name() + typed);
    EXPECT_EQ(complete.Name(), stored);
  }
  complete.SetName("Pümp A");
  QQuickItem& field = App.Element("root/name");
  field.setProperty("cursorPosition", 5);
  for (char const* const key : {"/", "3", ".", "4"}) App.Write(field, key);
  EXPECT_EQ(complete.Name(), "Pümp 3_4A");
  App.Picture("finish");
  complete.SetQRCode("label 7");
  App.Tap("root/finish");
  App.Application.Sessions.WaitForDisk();

  Session const& session = *App.Application.Sessions.CurrentSession();
  EXPECT_TRUE(session.IsLocked);
  EXPECT_EQ(App.Application.Frame.Root.SubTitle(), "Pümp 3_4A");
  EXPECT_FALSE(Program().FinalizeIsAvailable());
  ASSERT_EQ(Finished().size(), 1);
  EXPECT_TRUE(FileMetaReader().GetFileMeta(Finished().front().filePath()).Tags.contains("@id=label 7"));

  Program().OpenNotesCommand()->Execute();
  auto& notes = Popup<NotesVM>();
  notes.SetText("too late");
  EXPECT_EQ(session.Notes(), "");
  notes.RequestClose();

  App.Tap("root/padlock");
  App.Picture("unlock");
  Popup<UnlockDialogVM>().UnlockMeasurementCommand()->Execute();
  EXPECT_FALSE(session.IsLocked);
  EXPECT_EQ(Finished().size(), 1);

  App.Tap("root/padlock");
  auto& again = Popup<CompleteDialogVM>();
  EXPECT_EQ(again.OtherName(), "");
  again.SetName("Pümp 3_4A ");
  QString const listed = again.OtherName();
  App.Picture("finish-again");
  App.Tap("root/finish");
  App.Application.Sessions.WaitForDisk();
  ASSERT_EQ(Finished().size(), 2);
  EXPECT_EQ(Finished().back().fileName(), listed + ".zip");
}

TEST_F(ProgramFrameTest, ACopyKeepsItsLabelUntilItIsRemoved) {
  SessionManager& sessions = App.Application.Sessions;
  sessions.CurrentSession()->SetName("Pump 7");
  sessions.LockAndSave("pump 7");
  for (auto const& [shown, isRemoved] : {std::pair("pump 7", false), {"pump 7", true}, {"", false}}) {
    sessions.EditCopy();
    App.Tap("root/padlock");
    EXPECT_EQ(Popup<CompleteDialogVM>().QRCode(), shown);
    if (isRemoved) App.TapText("Remove the label");
    App.TapText("Close");  // something is missing first
    App.Tap("root/padlock");
    App.Tap("root/finish");
    sessions.WaitForDisk();
    auto const tags = ToCloudTags(FileMetaReader().GetFileMeta(Finished().back().filePath()));
    EXPECT_EQ(tags.contains("Code"), *shown && !isRemoved);
  }
  EXPECT_EQ(Finished().size(), 4);
}

TEST_F(ProgramFrameTest, AWordThatIsStillBeingComposedIsAName) {
  App.Tap("root/padlock");
  auto& complete = Popup<CompleteDialogVM>();
  complete.SetName("");
  EXPECT_FALSE(complete.CanSave());
  QInputMethodEvent composing("b\u01A1m", {});
  QCoreApplication::sendEvent(&App.Element("root/name"), &composing);
  EXPECT_TRUE(complete.FinalizeMeasurementCommand()->CanExecute());
  App.Write(App.Element("root/name"), "/");
  EXPECT_FALSE(complete.FinalizeMeasurementCommand()->CanExecute());
  QString const joined = "\u0645\u06CC\u200C\u062E\u200D";  // Persian
  App.Write(App.Element("root/name"), joined);
  EXPECT_EQ(complete.Name(), joined);
}

TEST_F(ProgramFrameTest, TheTitleShowsTheProposedNameOnceItIsUsed) {
  App.Tap("root/padlock");
  App.Tap("root/finish");
  App.Application.Sessions.WaitForDisk();
  EXPECT_EQ(App.Application.Frame.Root.SubTitle(), App.Application.Sessions.CurrentSession()->Name());
}

TEST_F(ProgramFrameTest, AProposedNameThatIsNotUsedLeavesTheMeasurementUnnamed) {
  for (Command* const open : {Program().ShowFinalizeMeasurementCommand(), Program().CreateTemplateCommand()}) {
    open->Execute();
    Popup<NamingDialogVM>().RequestClose();
    App.Application.Sessions.CurrentSession()->SetNotes("north hall");  // shows the title anew
    EXPECT_EQ(App.Application.Frame.Root.SubTitle(), "");
    App.Application.Sessions.CurrentSession()->SetNotes({});
  }
}

TEST_F(ProgramFrameTest, AMeasurementThatCannotBeStoredStaysOpenAndTheUserIsTold) {
  Program().ShowFinalizeMeasurementCommand()->Execute();
  auto& complete = Popup<CompleteDialogVM>();
  QString const measurements = App.Application.Storage.GetPath(Location::Measurements);
  ASSERT_TRUE(QDir(measurements).removeRecursively());
  ASSERT_TRUE(QFile(measurements).open(QIODevice::WriteOnly));  // a file where the folder was
  // The second time, the message is still there.
  for (int i = 0; i < 2; ++i) {
    complete.FinalizeMeasurementCommand()->Execute();
    App.Application.Sessions.WaitForDisk();
  }
  EXPECT_FALSE(App.Application.Sessions.IsLocked());
  EXPECT_EQ(App.Application.Sessions.CurrentSession()->Name(), MeasurementStorage::NoValueString);
  EXPECT_EQ(Popup<Dialog>().Title(), "Not stored");
  EXPECT_EQ(App.Application.Dialogs.Popups.List().size(), 2u);
}

TEST_F(ProgramFrameTest, NotesTakeNoMoreThanTheyCanKeep) {
  int changes = 0;
  auto const subscription = Program().DataModelChanged.Subscribe([&] { ++changes; });
  Program().OpenNotesCommand()->Execute();
  auto& notes = Popup<NotesVM>();
  QQuickItem& box = App.Element("root/text");
  for (QString const& typed : {QString(249, 'x'), QString("and more")}) {
    QInputMethodEvent event;
    event.setCommitString(typed);
    QCoreApplication::sendEvent(&box, &event);
  }
  EXPECT_EQ(notes.Text(), QString(249, 'x') + 'a');
  EXPECT_EQ(box.property("text").toString(), notes.Text());
  EXPECT_EQ(notes.CharsLeft(), 0);
  App.Picture("notes");
  notes.RequestClose();
  App.Run(1);
  EXPECT_EQ(changes, 1);
}

TEST_F(ProgramFrameTest, AClickAtTheFirstLetterOfTheNotesSelectsNothing) {
  App.Application.Sessions.CurrentSession()->SetNotes("North hall\nOld shims");
  Program().OpenNotesCommand()->Execute();
  QQuickItem& box = App.Element("root/text");
  QPointF const place = box.mapToScene({20, 25});
  for (auto const type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
    QMouseEvent click(type, place, App.Window->mapToGlobal(place), Qt::LeftButton, Qt::LeftButton, {});
    click.setTimestamp(1000);
    QCoreApplication::sendEvent(App.Window, &click);
  }
  EXPECT_EQ(box.property("selectedText").toString(), "");
}

TEST_F(ProgramFrameTest, LongNotesScrollWithTheCursor) {
  App.Application.Sessions.CurrentSession()->SetNotes(QString("Shim\n").repeated(20));
  Program().OpenNotesCommand()->Execute();
  QQuickItem& box = App.Element("root/text");
  box.setProperty("cursorPosition", 100);
  QRectF const cursor = box.mapRectToScene(box.property("cursorRectangle").toRectF());
  QQuickItem const& popup = *box.parentItem()->parentItem();
  EXPECT_TRUE(popup.mapRectToScene(popup.boundingRect()).contains(cursor));
}

// The system's keyboard hands over a word when the field loses the focus.
TEST_F(ProgramFrameTest, AWordThatIsStillBeingTypedIsKept) {
  auto const type = [&](QString const& word) {
    Program().OpenNotesCommand()->Execute();
    QQuickItem& box = App.Element("root/text");
    App.Until([&] { return box.hasActiveFocus(); }, "the focus");
    QObject::connect(&box, &QQuickItem::activeFocusChanged, &box, [&box, word] {
      if (box.hasActiveFocus()) return;
      QInputMethodEvent event;
      event.setCommitString(word);
      QCoreApplication::sendEvent(&box, &event);
    });
  };
  SessionManager& sessions = App.Application.Sessions;
  type("bearing");
  Popup<NotesVM>().RequestClose();
  EXPECT_EQ(sessions.CurrentSession()->Notes(), "bearing");

  App.Run(1);
  sessions.CurrentSession()->SetNotes({});
  type("housing");
  App.Application.Shutdown();
  auto const stored = App.Application.Storage.GetMeasurementFilesOfType(Location::Temp, ProgramType::Values, false);
  ASSERT_TRUE(sessions.LoadSession(stored.value(0).filePath()).Successful());
  EXPECT_EQ(sessions.CurrentSession()->Notes(), "housing");
}

TEST_F(ProgramFrameTest, ATemplateTakesAlongWhatIsChosenAndTellsOnlyAnotherName) {
  App.Application.Sessions.CurrentSession()->SetNotes("north hall");
  for (char const* const told : {"", "It is listed as Pump 7_rev0."}) {
    Program().CreateTemplateCommand()->Execute();
    auto& dialog = Popup<CreateTemplateDialogVM>();
    EXPECT_TRUE(dialog.Name().startsWith("Template_Values"));
    dialog.SetName("Pump 7");
    dialog.SetIncludeNotes(true);
    App.Picture("template");
    dialog.CreateTemplateCommand()->Execute();
    App.Application.Sessions.WaitForDisk();
    QString message;
    for (auto const& popup : App.Application.Dialogs.Popups.List())
      message += dynamic_cast<Dialog&>(*popup->Content()).Message();
    EXPECT_EQ(message, told);
    App.Picture("template-saved");
    App.Application.Dialogs.Popups.CloseAll();
  }
  ASSERT_EQ(Finished().size(), 2);
  EXPECT_TRUE(FileMetaReader().GetFileMeta(Finished().front().filePath()).IsTemplate());
}

// On a weak display unit the old page stays for a while, and is tapped again.
TEST(ProgramPage, TakesNoTapsBeforeItWasDrawn) {
  QTemporaryDir const folder;
  AppWindow app(folder.path());
  app.Application.Sessions.StartSession(ProgramType::Values);
  app.Application.Programs.LoadProgram(ProgramType::Values);
  auto& program = dynamic_cast<ProgramBase&>(*app.Application.Programs.Running());
  EXPECT_TRUE(program.PageCanBeTapped());
  app.Window->hide();
  program.SendNamedEvent("ValuesFSMEvent", "Result", {});
  app.Run(1);
  EXPECT_FALSE(program.PageCanBeTapped());
  app.Window->show();
  app.Until([&] { return program.PageCanBeTapped(); }, "the page");
}

}  // namespace
}  // namespace Kavrel::Orvo

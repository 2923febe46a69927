#include "gui/files/FullScreenWindowPlaceholder.h"
#include "gui/files/tests/FilesFixture.h"
#include "gui/help/ManualManager.h"
#include "gui/help/ManualVM.h"
#include "gui/help/ManualWindow.h"
#include "platform/Zip.h"
#include "testing/ScriptedHost.h"

namespace Kavrel::Orvo {
namespace {

class ManualTest : public FilesFixture {
 protected:
  ManualTest() { Log::ResetLog(); }

  void Pack(QByteArray const& date, QString const& extraEntry = "extra") {
    QByteArray const log = "<Build Date=\"" + date + "\">\n";
    ZipWriter archive;
    archive.Add("Html.log", log);
    archive.Add("en/Default.htm",
                "<section><h1>Start</h1></section>\n<section><h1>Belts &amp; chains</h1></section>\n"
                "<section><a id=\"cshid=A\"></a><a id=\"cshid=B\"></a><h2>Measure</h2><p>Turn.</p></section>");
    archive.Add("en/Data/Alias.xml", "<Aliases><Map Name=\"A\"/><Map Name=\"B\"/></Aliases>");
    archive.Add(extraEntry, "x");
    archive.Write(Stick.filePath("Html.zip"));
    WriteFile(Stick.filePath("Html.log"), log);
  }
  // Returns "current", "unpacked" or "failed".
  QString StartUp() {
    Log::ResetLog();
    ManualManager manager(Background, Stick.path(), Folder.filePath("Cache"));
    manager.UnzipAndCopyManualToCache(true);
    if (manager.IsManualInCache()) return "current";
    Until(
        [&] {
          return manager.IsManualInCache() || std::ranges::count(Log::GetLog(LogLevel::Error),
                                                                 QString("Failed to copy manual!"), &LogLine::Text) > 0;
        },
        "the manual");
    return manager.IsManualInCache() ? "unpacked" : "failed";
  }
  bool IsCached(QString const& name) const { return QFile::exists(Folder.filePath("Cache/Manual/" + name)); }

  ScriptedHost Unit;
  FileServices Services{Frames, Background, Unit, Texts, Settings, Storage, Sessions, Popups, Email, Cloud};
  ManualWindow Window{Services, Folder.filePath("Cache/Manual")};
};

TEST_F(ManualTest, OnlyANewerManualOrADamagedCopyIsUnpacked) {
  Pack("2025-03-01T10:00:00Z", "old");
  EXPECT_EQ(StartUp(), "unpacked");
  EXPECT_EQ(StartUp(), "current");
  Pack("2025-03-01T10:00:01Z", "new");
  EXPECT_EQ(StartUp(), "unpacked");
  EXPECT_TRUE(IsCached("new"));
  EXPECT_FALSE(IsCached("old"));
  for (char const* const log : {"no date", "<Build Date=\"soon\">"}) {
    WriteFile(Folder.filePath("Cache/Manual/Html.log"), log);
    EXPECT_EQ(StartUp(), "unpacked") << log;
  }
}

TEST_F(ManualTest, ACopyThatFailedHalfWayIsRepeated) {
  Pack("2025-03-01T10:00:00Z", "Html.log/below a file");
  EXPECT_EQ(StartUp(), "failed");
  ASSERT_TRUE(IsCached("Html.log"));
  Pack("2025-03-01T10:00:00Z");
  EXPECT_EQ(StartUp(), "unpacked");
  EXPECT_EQ(StartUp(), "current");

  Pack("2026-01-01T00:00:00Z", "../../outside");
  EXPECT_EQ(StartUp(), "failed");
  EXPECT_FALSE(QFile::exists(Folder.filePath("outside")));
}

TEST_F(ManualTest, OpensAtTheBookmarkAndReportsAnUnknownOneToDevelopersOnly) {
  Window.ShowHelp("B");
  EXPECT_EQ(Answer("OK"), "Help|The manual is not on this display unit.");
  Pack("2025-03-01T10:00:00Z");
  StartUp();
  Window.ShowHelp("B");
  EXPECT_THAT(Popup<ManualVM>().Chapters(), testing::ElementsAre("Start", "Belts & chains"));
  EXPECT_EQ(Popup<ManualVM>().Sections.At(Popup<ManualVM>().SectionIndex())->Html(), "<p>Turn.</p>");
  Window.ShowHelp("C");
  ASSERT_EQ(Popups.List().size(), 1U);
  EXPECT_EQ(Popup<ManualVM>().ChapterIndex(), 0);

  Sessions.SetIsDeveloperMode(true);
  for (char const* const bookmark : {"", "A"}) Window.ShowHelp(bookmark);
  ASSERT_EQ(Popups.List().size(), 1U);
  Window.ShowHelp("C");
  EXPECT_EQ(Answer("OK"), "Kavrel manual|Bookmark \"C\" not found.");
}

TEST_F(ManualTest, AWebViewOfTheHostLivesAsLongAsItsPlaceholder) {
  Pack("2025-03-01T10:00:00Z");
  StartUp();
  Window.ConstructManual("A", HTMLViewerType::ViewOnly);
  Popup<FullScreenWindowPlaceholder>().SetArea({0, 72, 800, 600});
  EXPECT_TRUE(Unit.TakeCalls().join('|').endsWith("/en/Default.htm#cshid=A"));
  Popups.Pop();
  Until([&] { return Unit.TakeCalls().contains("CloseWebViewDialog"); }, "the view to close");

  Unit.IsAvailable = false;
  Window.ConstructManual("A", HTMLViewerType::ExternalBrowser);
  EXPECT_EQ(Popup<ManualVM>().ChapterIndex(), 1);
}

}  // namespace
}  // namespace Kavrel::Orvo

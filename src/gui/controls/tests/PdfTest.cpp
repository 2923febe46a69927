#include <gmock/gmock.h>

#include <QDeadlineTimer>
#include <QPainter>
#include <QPdfWriter>
#include <QTemporaryDir>
#include <thread>

#include "foundation/ThreadHelper.h"
#include "gui/controls/drawing/Drawing.h"
#include "gui/controls/pdf/PdfRenderer.h"
#include "gui/controls/pdf/PdfViewerVM.h"
#include "platform/Files.h"
#include "testing/TestData.h"
#include "testing/WaitUntil.h"

namespace Kavrel::Orvo {
namespace {

// Ten A4 pages; the even ones have a text that starts 100 points from the left, on a line 200 points from the top.
class PdfTest : public testing::Test {
 protected:
  PdfTest() {
    QPdfWriter writer(Path);
    writer.setPageSize(QPageSize(QPageSize::A4));
    writer.setPageMargins({});
    writer.setResolution(72);
    QPainter painter(&writer);
    painter.setFont(QFont("Roboto", 12));
    for (int page = 0; page < 10; ++page) {
      if (page > 0) writer.newPage();
      if (page % 2 == 0) painter.drawText(100, 200, "Pump seven");
    }
  }
  std::vector<int> Rendered() const {
    std::vector<int> pages;
    for (int i = 0; i < Viewer.Pages.Count(); ++i)
      if (!Viewer.Pages.At(i)->IsPlaceholder()) pages.push_back(i);
    return pages;
  }
  void StepUntil(std::function<bool()> const& isDone) {
    WaitUntil(isDone, "the pages", [this] { Frames.Step(); });
  }

  QTemporaryDir Folder;
  QString const Path = Folder.filePath("ten.pdf");
  ManualClock Time;
  FrameLoop Frames{Time};
  ThreadHelper Background{Frames};
  PdfViewerVM Viewer{Frames, Background};
};

TEST_F(PdfTest, OnlyPagesNearTheViewAreRendered) {
  Viewer.Open(Path);
  StepUntil([this] { return Rendered().size() == 2; });
  EXPECT_EQ(Viewer.Pages.Count(), 10);
  EXPECT_THAT(Rendered(), testing::ElementsAre(0, 1));
  for (int const page : {3, 5}) Viewer.ScrollToNewPage(page);
  StepUntil([this] { return Rendered().size() == 3; });
  EXPECT_THAT(Rendered(), testing::ElementsAre(4, 5, 6));

  Viewer.ScrollToNewPage(9);
  Viewer.ClearPages();  // while it renders
  Viewer.ScrollToNewPage(2);
  Frames.Step();
  EXPECT_EQ(Viewer.Pages.Count(), 0);
}

TEST_F(PdfTest, ADamagedFileHasNoPages) {
  WriteFile(Path, ReadFile(Path, 1 << 20).left(300));
  Viewer.Open(Path);
  StepUntil([this] { return Viewer.HasFailed(); });
  EXPECT_EQ(Viewer.Pages.Count(), 0);
  EXPECT_FALSE(PdfRenderer(Folder.path()).IsValid());
  EXPECT_THROW(Viewer.Open({}), std::invalid_argument);
}

TEST_F(PdfTest, FindsAndMarksText) {
  PdfRenderer document(Path);
  document.Search("PUMP SEVEN");
  ASSERT_EQ(document.SearchResults().size(), 5);
  EXPECT_FALSE(document.GetSearchResult());
  document.GoToResult(SearchDirection::Previous);
  document.Search("pump seven");
  EXPECT_EQ(document.GetSearchResult()->PageNumber, 8);
  document.GoToResult(SearchDirection::Next);
  EXPECT_EQ(document.GetSearchResult()->PageNumber, 0);

  double const scale = 1024 / 595.0;
  QPoint const belowText = (QPointF(110, 201) * scale).toPoint();
  EXPECT_NEAR(document.GetSearchResult()->PositionRectangle.left(), 98 * scale, 3);
  EXPECT_NE(document.Render(0).pixelColor(belowText), Qt::white);
  EXPECT_EQ(document.Render(1).pixelColor(belowText), Qt::white);
  document.Search({});
  EXPECT_EQ(document.Render(0).pixelColor(belowText), Qt::white);
}

// Its first page draws 20 to the power of 9 squares.
TEST_F(PdfTest, AnEndlessPageIsBlankAndTheNextOneIsDrawn) {
  PdfRenderer const document(TestData("endless.pdf"));
  ASSERT_EQ(document.Count(), 2);
  PdfRenderer::TimeLimit = 1;
  EXPECT_EQ(document.Render(0).pixelColor(500, 1000), Qt::white);
  PdfRenderer::TimeLimit = 20;
  EXPECT_EQ(document.Render(1).pixelColor(500, 1000), Qt::black);
}

TEST_F(PdfTest, AMissingProgramIsLogged) {
  PdfRenderer const document(Path);
  QByteArray const path = qgetenv("PATH");
  qputenv("PATH", "/nowhere");
  Log::ResetLog();
  EXPECT_EQ(document.Render(0).pixelColor(500, 1000), Qt::white);
  qputenv("PATH", path);
  ASSERT_EQ(Log::GetLog(LogLevel::Error).size(), 1);
  EXPECT_TRUE(Log::GetLog(LogLevel::Error)[0].Text.startsWith("pdftoppm cannot be started"));
}

// The application waits for its threads when it quits.
TEST_F(PdfTest, ClosingEndsAnEndlessPage) {
  PdfRenderer::TimeLimit = 300;
  auto threads = std::make_unique<ThreadHelper>(Frames);
  auto viewer = std::make_unique<PdfViewerVM>(Frames, *threads);
  viewer->Open(TestData("endless.pdf"));
  for (QDeadlineTimer const soon(500); !soon.hasExpired(); std::this_thread::yield()) Frames.Step();
  QDeadlineTimer const end(100'000);
  viewer.reset();
  threads.reset();
  EXPECT_FALSE(end.hasExpired());
  PdfRenderer::TimeLimit = 20;
}

// Reports are removed and replaced while they are shown.
TEST_F(PdfTest, PagesOfARemovedFileAreDrawn) {
  PdfRenderer const document(Path);
  QFile::remove(Path);
  QImage const page = document.Render(0);
  EXPECT_EQ(page.size(), QSize(PdfRenderer::Width, PdfRenderer::Height));
  EXPECT_NE(page, document.Render(1));
}

TEST(Drawing, ExportsItsStrokes) {
  Drawing drawing;
  drawing.Size = {600.7, 200.2};
  drawing.MoveTo({5, 5});
  EXPECT_TRUE(drawing.IsEmpty());
  drawing.BeginStroke({10, 10});
  drawing.EndStroke();
  drawing.MoveTo({50, 10});
  drawing.BeginStroke({100, 100});
  drawing.MoveTo({200, 100});
  QImage const picture = QImage::fromData(drawing.GetData());
  EXPECT_EQ(picture.size(), QSize(600, 200));
  EXPECT_EQ(picture.pixelColor(10, 10), Qt::black);
  EXPECT_EQ(picture.pixelColor(150, 101), Qt::black);
  EXPECT_EQ(picture.pixelColor(30, 10).alpha(), 0);
  drawing.Clear();
  EXPECT_TRUE(drawing.IsEmpty());
}

}  // namespace
}  // namespace Kavrel::Orvo

#include <gmock/gmock.h>

#include "app/walks/ReportSteps.h"
#include "app/walks/ShaftWalk.h"
#include "programs/shaft/model/tests/ModelReadings.h"

namespace Kavrel::Orvo::Shaft {
namespace {

using WithoutOpenGLWalk = ShaftWalk;

TEST_F(WithoutOpenGLWalk, TheReportIsMadeWithoutIts3DPictures) {
  Start();
  SetDistances();
  TakeMeasurementOf(Machine, Data());
  ReportSteps const report(App);
  report.Open();
  ASSERT_FALSE(report.Page().HasFailed());
  report.Finish("Pump 2");
  QString const pdf = report.SavePdf(false);
  KeepReport(pdf, "without-opengl");

  for (std::string const& text : {PdfText(pdf), SpreadsheetText(report.SaveSpreadsheet())})
    EXPECT_THAT(text, testing::HasSubstr("0.40 -0.10 -0.25 0.06"));
  for (QSize const size : PdfPictures(pdf)) EXPECT_LT(size.width(), 1000);
  auto const saysSo = [](LogLine const& line) { return line.Text.contains("OpenGL is not available"); };
  EXPECT_TRUE(std::ranges::any_of(Log::GetLog(LogLevel::Warn), saysSo));
  for (LogLine const& line : Log::GetLog(LogLevel::Error)) ADD_FAILURE() << line.Text.toStdString();
}

}  // namespace
}  // namespace Kavrel::Orvo::Shaft

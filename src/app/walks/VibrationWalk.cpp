#include <gmock/gmock.h>

#include "app/walks/ReportSteps.h"
#include "programs/vibration/VibProgram.h"

namespace Kavrel::Orvo::Vib {
namespace {

using testing::HasSubstr;

class VibrationWalk : public testing::Test {
 protected:
  VibProgram& Program() { return dynamic_cast<VibProgram&>(*App.Application.Programs.Running()); }
  auto const& Readings() { return Program().DataModel.DetectorValues(); }

  void ChooseProbe() {
    App.Tap("vib/choose");
    App.Tap("devicelists//31415");  // the slot has no name
    App.Application.Dialogs.Popups.CloseAll();
  }
  void Take() {
    std::size_t const count = Readings().size();
    App.Tap("vib/take");
    App.Until([&] { return Readings().size() == count + 1; }, "the reading");
    App.Run(0.5);  // a tap just after a reading is ignored
  }
  void Comment(int number, QString const& text) {
    App.Tap("vib/comment" + QString::number(number));
    App.Run(0.5);
    EXPECT_TRUE(App.IsAboveKeyboard("root/done"));
    App.Write(*App.Window->activeFocusItem(), text);
    App.TapText("Close");
  }

  QTemporaryDir Folder;
  AppWindow App{Folder.path()};
  ReportSteps const Report{App};
};

TEST_F(VibrationWalk, FromTheTileToTheReport) {
  App.Application.Settings.SetOperatorName("Service team");
  App.Application.Settings.SetCompanyName("North plant");
  App.Tap("mainmenu/vib");
  App.Element("vib/choose");
  App.Picture("vib-1-empty");
  Report.Open();
  App.Picture("vib-2-empty-report");
  App.TapText("Measure");
  ChooseProbe();
  for (int i = 0; i < 3; ++i) Take();
  std::vector const taken(Readings().begin(), Readings().end());
  Comment(3, "Drive end, horizontal");
  App.Picture("vib-3-readings");
  App.Tap("vib/delete2");
  App.TapText("Yes");
  ASSERT_EQ(Readings().size(), 2);

  Report.Open();
  App.Picture("vib-4-report");
  Report.Finish("Exhaust fan 4");
  App.Tap("report/savepdf");
  App.Write("root/name", " as left");
  App.Press(Qt::Key_Return);  // closes the system's keyboard, which covers the place for the signature
  Report.Sign();
  App.Picture("vib-5-signature");
  QString const pdf = Report.Save("root/save");
  App.Picture("vib-6-saved");
  App.TapText("OK");
  KeepReport(pdf, "Vib-VibReport_Readings-default");
  EXPECT_EQ(PdfPictures(pdf).size(), 2);  // logo and signature
  for (std::string const& text : {PdfText(pdf), SpreadsheetText(Report.SaveSpreadsheet())}) {
    EXPECT_THAT(text, HasSubstr("Exhaust fan 4"));
    EXPECT_THAT(text, HasSubstr("Service team North plant Demo"));
    EXPECT_THAT(text, HasSubstr("Comment: Drive end, horizontal"));
    auto const printed = [&](VibDetectorValue const& reading) {
      auto const velocity =
          App.Application.Units.ViewString(reading.Velocity, Quantity::Velocity, Classification::Medium);
      return QString::fromStdString(text).contains(
          QRegularExpression(QString(" %1 \\S+ %2 ").arg(QRegularExpression::escape(velocity)).arg(reading.BDU)));
    };
    EXPECT_TRUE(printed(taken[0]) && !printed(taken[1]) && printed(taken[2])) << text;
  }
  App.TapText("Measure");
  App.Picture("vib-7-finished");
  App.Tap("vib/report");
  App.Until([&] { return Program().CurrentVM() != &Program().MeasureVM; }, "the report page");

  MainApplication& application = App.Application;
  ShowPdfInPopup(application.Dialogs.Popups, App.Frames, application.Background, pdf);
  auto& viewer = dynamic_cast<PdfViewerVM&>(*application.Dialogs.Popups.List().back()->Content());
  while (viewer.Pages.Count() == 0 && !viewer.HasFailed()) App.Run(0.02);
  App.Picture("vib-8-saved-file");
  EXPECT_EQ(viewer.Pages.Count(), 1);
  App.TapText("Close");
  App.Run(1);
}

TEST_F(VibrationWalk, TheListFollowsNewReadingsOnlyAtItsEnd) {
  App.Tap("mainmenu/vib");
  ChooseProbe();
  QQuickItem& list = App.Element("vib/valueslist");
  for (int i = 0; i < 9; ++i) Take();
  App.Until([&] { return list.property("atYEnd").toBool() && !list.property("atYBeginning").toBool(); }, "the end");
  // Its row is higher than the others, so the topmost is no longer shown.
  Comment(8, "Drive end, horizontal");
  App.Settle();
  App.Picture("vib-long");
  double const top = list.property("contentY").toDouble();
  for (QQuickItem const* const row : list.property("contentItem").value<QQuickItem*>()->childItems()) {
    bool const isShown = row->isVisible() && row->property("modelData").isValid();
    EXPECT_TRUE(!isShown || row->y() >= top - 1) << row->y() - top;
  }
  QMetaObject::invokeMethod(&list, "positionViewAtBeginning");
  QMetaObject::invokeMethod(&list, "movementEnded");
  Take();
  App.Run(0.5);
  EXPECT_TRUE(list.property("atYBeginning").toBool());
}

TEST_F(VibrationWalk, TheNewestReadingIsShownAgainAfterTheReport) {
  App.Tap("mainmenu/vib");
  ChooseProbe();
  auto const waitForEnd = [this] {
    App.Settle();
    App.Until([this] { return App.Element("vib/valueslist").property("atYEnd").toBool(); }, "the newest reading");
  };
  for (int i = 0; i < 8; ++i) Take();
  waitForEnd();
  Report.Open();
  App.TapText("Measure");
  waitForEnd();
  App.Picture("vib-back");
  App.Window->resize(1024, 600);
  waitForEnd();
  App.Picture("vib-back-small");
}

}  // namespace
}  // namespace Kavrel::Orvo::Vib

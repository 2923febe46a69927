#include "persistence/session/Session.h"

#include "persistence/tests/OpenMeasurement.h"

namespace Kavrel::Orvo {
namespace {

struct SessionTest : SessionFixture {
  Session& Open = Start();

  Session& Start() {
    App.Sessions.StartSession(ProgramType::Values);
    return App.Current();
  }
};

TEST_F(SessionTest, ProposesTheUsersNameWithTheTime) {
  App.Settings.SetDateFormat("yyyy-MM-dd");
  App.Settings.SetIs24HourTimeFormat(true);
  QDateTime const time({2026, 3, 5}, {14, 7});
  for (auto const& [name, expected] : {std::pair("---", "Values - 2026-03-05 14_07"),
                                       {"Pump 7 - 2024-05-02 13_45", "Pump 7 - 2026-03-05 14_07"},
                                       {"Pump 7 - 05_02_2024 1_45 PM", "Pump 7 - 2026-03-05 14_07"},
                                       {"Pump 7 - 20240502 13_45", "Pump 7 - 2026-03-05 14_07"},
                                       {"Pump - North", "Pump - North - 2026-03-05 14_07"},
                                       {"Pump 1.5", "Pump 1_5 - 2026-03-05 14_07"}}) {
    Open.SetName(name);
    EXPECT_EQ(Open.ProposedName(time), expected);
  }
  // The user has deleted the time that was proposed before.
  Open.SetNameAndTime("Pump 1.5", time);
  EXPECT_EQ(Open.ProposedName(time.addDays(1)), "Pump 1.5");
}

// Files of earlier versions do not tell; some serial numbers were those of simulated units.
TEST_F(SessionTest, KnowsItsSimulatedUnits) {
  EXPECT_FALSE(Open.IsSimulatedUnit(17181));
  Open.AddSimulatedUnit(999992);
  EXPECT_TRUE(Open.IsSimulatedUnit(999992));
  EXPECT_FALSE(Open.IsSimulatedUnit(17181));

  Open.Measurement.SimulatedUnits.clear();
  Open.AddSimulatedUnit(999992);
  for (int const number : {17181, 999994, 31415, 999992}) EXPECT_TRUE(Open.IsSimulatedUnit(number)) << number;
  EXPECT_FALSE(Open.IsSimulatedUnit(70001));
}

TEST_F(SessionTest, AttachedFilesStayInTheSessionsFolder) {
  FileRef const file = Open.LinkAttachment("values/data.csv");
  EXPECT_EQ(file.LocalPath, "/values/data.csv");
  EXPECT_EQ(file.PhysicalPath, Open.FullTempPath() + "/values/data.csv");
  EXPECT_TRUE(QFileInfo(Open.FullTempPath() + "/values").isDir());
  EXPECT_EQ(Open.GetAttachmentFileRef("/values/data.csv")->PhysicalPath, file.PhysicalPath);
  for (char const* path : {"../x", "/../x", "/a/../../x", "..", "", "/"}) {
    EXPECT_THROW(Open.LinkAttachment(path), FileError) << path;
  }
  EXPECT_EQ(Open.Measurement.Externals.size(), 1u);
}

TEST_F(SessionTest, PhotosOfTheReport) {
  QString const first = App.Write("Media/A.jpg", "a");
  QString const thermal = App.Write("Media/THERMAL_1.png", "t");
  QString const latest = App.Write("Media/B.png", "b");
  EXPECT_EQ(Open.AddMedia(first), "/Media/A.jpg");
  Open.AddMedia(thermal);
  Open.AddMedia(latest);
  Open.AddMedia(App.Write("Other/A.JPG", "a"));
  EXPECT_EQ(Open.Measurement.MediaRefs, (QStringList{"/Media/A.jpg", "/Media/THERMAL_1.png", "/Media/B.png"}));

  // Until the user chooses, the latest ones.
  EXPECT_EQ(Open.GetAllReportRefs(), (QStringList{"/Media/B.png", "/Media/THERMAL_1.png"}));
  EXPECT_FALSE(Open.AnyReportRefs(MediaType::Camera));

  // As other cameras name them.
  Open.AddMedia(App.Write("Media/D.JPEG", "d"));
  EXPECT_EQ(Open.GetAllReportRefs().first(), "/Media/D.JPEG");

  QString const picture = App.Write("Media/C.jpeg", "c");
  // The chosen photo is the attached one itself.
  Open.SetReportRefs({Open.GetAttachmentFileRef("/Media/A.jpg")->PhysicalPath, picture});
  EXPECT_EQ(App.Content("/Media/A.jpg"), "a");
  EXPECT_EQ(Open.ReportPhotos(MediaType::Camera).size(), 2u);
  EXPECT_TRUE(Open.ReportPhotos(MediaType::IR).empty());
  EXPECT_TRUE(Open.AnyReportRefs(MediaType::Camera));

  // Both are removed from the report; the measurement keeps its photo.
  Open.SetReportRefs({});
  EXPECT_TRUE(Open.Measurement.HidePhotos);
  EXPECT_TRUE(Open.GetAllReportRefs().isEmpty());
  EXPECT_EQ(App.Content("/Media/A.jpg"), "a");
  EXPECT_FALSE(Open.GetAttachmentFileRef("/Media/C.jpeg"));

  QString const path = Open.GetAttachmentFileRef("/Media/A.jpg")->PhysicalPath;
  Open.RemoveAttachment("/Media/A.jpg");
  EXPECT_FALSE(QFile::exists(path));
  EXPECT_FALSE(Open.Measurement.MediaRefs.contains("/Media/A.jpg"));
}

TEST_F(SessionTest, DifferentPicturesOfOneNameAllStay) {
  for (char const* name : {"1/A.jpg", "2/A.jpg", "3/A.JPG", "2/A.jpg"}) Open.AddMedia(App.Write(name, name));
  EXPECT_EQ(Open.Measurement.MediaRefs, (QStringList{"/Media/A.jpg", "/Media/A_0.jpg", "/Media/A_1.JPG"}));
  EXPECT_EQ(App.Content("/Media/A.jpg"), "1/A.jpg");
  EXPECT_EQ(App.Content("/Media/A_1.JPG"), "3/A.JPG");
  EXPECT_EQ(Open.Measurement.Externals.size(), 3u);
}

TEST_F(SessionTest, FilesAreAttachedInAnyFolder) {
  QString const log = App.Write("Logs/a.txt", "log");
  EXPECT_EQ(Open.CreateAttachment(log), "/a.txt");
  EXPECT_EQ(Open.CreateAttachment(log, "logs/old"), "/logs/old/a.txt");
  EXPECT_EQ(Open.CreateAttachment(App.Write("1/README", "1")), "/README");
  EXPECT_EQ(Open.CreateAttachment(App.Write("2/README", "2")), "/README_0");
  EXPECT_EQ(Open.AddToReport(App.Write("Media/A.jpg", "a")), "/Media/A.jpg");
  EXPECT_EQ(Open.GetAllReportRefs(), QStringList("/Media/A.jpg"));
  Open.UnlinkAttachments({"/a.txt", "/gone"});
  EXPECT_FALSE(Open.GetAttachmentFileRef("/a.txt"));
  EXPECT_EQ(App.Content("/logs/old/a.txt"), "log");
}

TEST_F(SessionTest, ChangedNotesAndPicturesRaiseSessionChanged) {
  int changes = 0;
  auto const subscription = Open.SessionChanged.Subscribe([&] { ++changes; });
  Open.SetNotes("Bearing is warm");
  Open.SetNotes("Bearing is warm");
  EXPECT_EQ(changes, 1);
  QString const photo = Open.AddMedia(App.Write("Media/A.jpg", "a"));
  Open.SetReportRefs({});
  Open.RemoveAttachment(photo);
  EXPECT_EQ(changes, 4);
}

}  // namespace
}  // namespace Kavrel::Orvo

#include "persistence/datapoints/VirtualPointCollection.h"
#include "persistence/tests/OpenMeasurement.h"
#include "testing/FullDisk.h"

namespace Kavrel::Orvo {
namespace {

DetectorInfo Unit(int serialNumber, QStringList const& properties) {
  DetectorInfo info;
  info.SerialNumber = serialNumber;
  info.DynamicProperties = properties;
  return info;
}

struct DataStorageTest : SessionFixture {
  DataStorageTest() { App.Sessions.StartSession(ProgramType::Values); }

  DetectorInfo const M = Unit(11111, {"psd0.V.value", "inc.XY"});
  DetectorInfo const S = Unit(22222, {"psd0.V.value"});
  ValuesPart Part;

  DataStorage Open() { return {Part, App.Current(), "values/data.csv"}; }
  QByteArray File() { return App.Content("/values/data.csv"); }
  static QStringList TagsOf(DataStorage const& storage) {
    QStringList tags;
    storage.GetPoints([&](auto const& point) { tags << (point ? point->Tag : "none"); });
    return tags;
  }
};

TEST_F(DataStorageTest, PointsAreLines) {
  DataStorage storage = Open();
  EXPECT_EQ(Part.DataStorage, "/values/data.csv");
  QDateTime const time = QDateTime::fromString("2024-03-05T14:07:09.123Z", Qt::ISODateWithMs);
  QStringList added;
  auto const onAdded = [&](DetectorInfo const& detector) { added << QString::number(detector.SerialNumber); };
  storage.AddPoint({time, "a,b", {{M, {{"psd0.V.value", 0.1 + 0.2}}}}}, onAdded);
  storage.AddPoint({time.toLocalTime(), "", {{S, {{"psd0.V.value", 1e-7}}}, {M, {{"inc.XY", NAN}}}}}, onAdded);
  EXPECT_EQ(added, (QStringList{"11111", "22222"}));
  EXPECT_EQ(File(),
            "133541212291230000,a\x1a"
            "b,0.3,\n133541212291230000,,,NaN,1E-07\n");

  // The first line has no column of the second unit.
  auto const first = storage.GetPoint(0);
  EXPECT_EQ(first->When, time);
  EXPECT_EQ(first->Tag, "a,b");
  ASSERT_EQ(first->Samples.size(), 1u);
  EXPECT_EQ(first->Samples[0].Value(u"psd0.V.value"), 0.3);
  EXPECT_TRUE(std::isnan(first->Samples[0].Value(u"inc.XY")));
  EXPECT_EQ(storage.GetPoint(1)->Samples.size(), 2u);
  EXPECT_FALSE(storage.GetPoint(2));

  EXPECT_THROW(storage.AddPoint({QDateTime(), "", {}}), std::out_of_range);
  EXPECT_EQ(Open().Count(), 2);
}

TEST_F(DataStorageTest, LinesThatAreNotReadings) {
  std::vector const units{S};
  for (char const* line : {"", "133541212291230000,x", "abc,x,1", "-5,x,1", "9223372036854775807,x,1", "1.5,x,1",
                           "1E+300,x,1", "NaN,x,1"}) {
    EXPECT_FALSE(DataStorage::DecodeLine(line, units)) << line;
  }
  auto const empty = DataStorage::DecodeLine("133541212291230000,x,", units);
  EXPECT_EQ(empty->Tag, "x");
  EXPECT_TRUE(empty->Samples.empty());
  EXPECT_TRUE(std::isnan(DataStorage::DecodeLine("0,,abc", units)->Samples.at(0).Data.at(0).second));
  EXPECT_EQ(DataStorage::DecodeLine("0,, +1.5E+20 ,7,8", units)->Samples.at(0).Value(u"psd0.V.value"), 1.5e20);
}

// It writes a mark of the encoding, and times as they are shown in its cells; it fills up short lines and ends lines in
// the Windows way.
TEST_F(DataStorageTest, AFileThatASpreadsheetHasSaved) {
  Part.Detectors = {M, S};
  App.Attach("/values/data.csv", "\xEF\xBB\xBF" "1.33541E+17,a,0.5,90,\r\n133541000000000000.0,,,,1.25\r\n");
  DataStorage const storage = Open();
  for (int i = 0; i < 2; ++i) {
    auto const point = storage.GetPoint(i);
    ASSERT_TRUE(point) << i;
    EXPECT_EQ(point->When, QDateTime::fromString("2024-03-05T08:13:20Z", Qt::ISODate));
    ASSERT_EQ(point->Samples.size(), 1u) << i;
    EXPECT_EQ(point->Samples[0].Detector, i == 0 ? M : S);
  }
  EXPECT_EQ(storage.GetPoint(1)->Samples[0].Value(u"psd0.V.value"), 1.25);
}

TEST_F(DataStorageTest, PointsAreComparedByTimeAndReadings) {
  DataPoint const point{QDateTime::currentDateTimeUtc(), "1", {{M, {{"psd0.V.value", 0.3}, {"inc.XY", 10}}}}};
  EXPECT_EQ(point.Value(), "11111:  0.30,  ");
  EXPECT_EQ(point, (DataPoint{point.When, "2", {{M, {{"psd0.V.value", 0.304}}}}}));
  EXPECT_NE(point, (DataPoint{point.When, "1", {{M, {{"psd0.V.value", 0.31}}}}}));
  EXPECT_NE(point, (DataPoint{point.When.addMSecs(1), "1", point.Samples}));
}

// The application ended after the second line was written, and before the document that lists S.
TEST_F(DataStorageTest, ANewDeviceDoesNotTakeOverTheValuesOfAnUnlistedOne) {
  DetectorInfo const other = Unit(33333, {"psd0.V.value"});
  QDateTime const now = QDateTime::currentDateTimeUtc();
  DataPoint const first{now, "", {{M, {{"psd0.V.value", 1}}}}};
  Open().AddPoint(first);
  Open().AddPoint({now, "", {{M, {{"psd0.V.value", 2}}}, {S, {{"psd0.V.value", 3}}}}});
  Part.Detectors = {M};
  Open().AddPoint(first);
  Open().AddPoint({now, "", {{other, {{"psd0.V.value", 4}}}}});
  EXPECT_EQ(Open().GetPoint(1)->Samples.size(), 1u);
  EXPECT_EQ(Open().GetPoint(1)->Samples[0].Value(u"psd0.V.value"), 2);
  EXPECT_EQ(Open().GetPoint(3)->Samples[0].Value(u"psd0.V.value"), 4);

  // The same with a third device: the first lines are shorter than the list.
  Open().AddPoint({now, "", {{S, {{"psd0.V.value", 5}}}}});
  Part.Detectors = {M, other};
  Open().AddPoint({now, "", {{Unit(44444, {"psd0.V.value"}), {{"psd0.V.value", 6}}}}});
  EXPECT_EQ(Open().GetPoint(0)->Samples[0].Value(u"psd0.V.value"), 1);
  EXPECT_EQ(Open().GetPoint(5)->Samples.back().Value(u"psd0.V.value"), 6);
}

TEST_F(DataStorageTest, PointsAreRemoved) {
  Part.Detectors = {S};
  DataStorage storage = Open();
  for (char const* tag : {"1", "2", "1", ""}) storage.AddPoint({QDateTime::currentDateTimeUtc(), tag, {}});
  storage.RemoveAllWithTag("1");
  EXPECT_EQ(TagsOf(storage), (QStringList{"2", ""}));
  EXPECT_EQ(storage.GetPoint(1)->Tag, "");
  QStringList tags;
  storage.GetPointsFrom(1, [&](auto const& point) { return tags << point->Tag, true; });
  storage.GetPointsFrom(0, [&](auto const& point) { return tags << point->Tag, false; });
  EXPECT_EQ(tags, (QStringList{"", "2"}));
  storage.RemoveLast();
  storage.AddPoint({QDateTime::currentDateTimeUtc(), "3", {}});
  EXPECT_EQ(storage.Count(), 2);
  storage.Clear();
  EXPECT_THROW(storage.RemoveLast(), std::out_of_range);
  EXPECT_EQ(File(), "");
}

TEST_F(DataStorageTest, TheTagsOfTheLastPointsChangeAllOrNone) {
  Part.Detectors = {S};
  DataStorage storage = Open();
  for (char const* tag : {"1", "new", "new"}) storage.AddPoint({QDateTime::currentDateTimeUtc(), tag, {}});
  {
    FullDisk const disk(File().size() + 1);
    EXPECT_THROW(storage.ChangeLastTags("new", "longer"), FileError);
  }
  EXPECT_EQ(TagsOf(storage), (QStringList{"1", "new", "new"}));
  storage.ChangeLastTags("new", "longer");
  EXPECT_EQ(TagsOf(storage), (QStringList{"1", "longer", "longer"}));
}

TEST_F(DataStorageTest, AnIncompleteLineDoesNotDamageOthers) {
  Part.Detectors = {S};
  App.Attach("/values/data.csv", "133541212291230000,1,0.5\n1335412842");
  DataStorage storage = Open();
  EXPECT_EQ(storage.Count(), 2);
  storage.AddPoint({QDateTime::currentDateTimeUtc(), "2", {{S, {{"psd0.V.value", 1}}}}});
  EXPECT_EQ(TagsOf(storage), (QStringList{"1", "none", "2"}));
  EXPECT_EQ(storage.GetPoint(2)->Tag, "2");
  EXPECT_EQ(Open().Count(), 3);
}

// -7.27E-05 was to be written.
TEST_F(DataStorageTest, HalfANumberIsNoValue) {
  Part.Detectors = {M, S};
  App.Attach("/values/data.csv", "133541212291230000,1,0.5,90,-7.27");
  for (bool const isContinued : {false, true}) {
    if (isContinued) Open().AddPoint({QDateTime::currentDateTimeUtc(), "2", {{S, {{"psd0.V.value", 1}}}}});
    auto const point = Open().GetPoint(0);
    ASSERT_EQ(point->Samples.size(), 1u);
    EXPECT_EQ(point->Samples[0].Value(u"inc.XY"), 90);
  }
  EXPECT_EQ(TagsOf(Open()), (QStringList{"1", "2"}));
}

TEST_F(DataStorageTest, AnEndlessLineIsNotAReading) {
  Part.Detectors = {S};
  QByteArray const reading = "133541212291230000,1,0.5", endless = reading + QByteArray(17 << 20, ',');
  App.Attach("/values/data.csv", reading + '\n' + endless + '\n' + reading + '\n' + endless);
  EXPECT_EQ(TagsOf(Open()), (QStringList{"1", "none", "1", "none"}));
  EXPECT_EQ(Open().Count(), 4);
  EXPECT_EQ(Open().GetPoint(2)->Tag, "1");
}

TEST_F(DataStorageTest, ADiskThatFailsEndsTheReading) {
  char const* const unreadable = "/sys/class/net/lo/speed";  // has a size and opens, but its content is an error
  if (!QFile::exists(unreadable)) GTEST_SKIP();
  DataStorage storage = Open();
  QString const path = App.Current().GetAttachmentFileRef("/values/data.csv")->PhysicalPath;
  QFile::remove(path);
  QFile::link(unreadable, path);
  EXPECT_THROW(storage.GetPoints([](auto const&) {}), FileError);
}

TEST_F(DataStorageTest, ListsAreNotifiedOfNewPoints) {
  VirtualPointCollection points(Part, App.Current(), "/values/data.csv");
  std::vector<qsizetype> indices;
  auto const subscription = points.CollectionChanged.Subscribe(
      [&](VirtualPointCollection::Change, DataPoint const&, qsizetype index) { indices.push_back(index); });
  points.Add({});
  points.Add({});
  points.Remove({});
  EXPECT_EQ(points.Count(), 2);
  EXPECT_EQ(indices, (std::vector<qsizetype>{0, 1, 1}));
}

}  // namespace
}  // namespace Kavrel::Orvo

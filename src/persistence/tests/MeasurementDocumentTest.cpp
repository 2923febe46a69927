#include "persistence/tests/OpenMeasurement.h"
#include "testing/TestData.h"

namespace Kavrel::Orvo {
namespace {

// Each file holds every member that its program stores. Read and written again it is the same document.
class StoredDocument : public testing::TestWithParam<char const*> {};

TEST_P(StoredDocument, ReadsAndWritesEveryMember) {
  qputenv("TZ", "UTC");
  tzset();
  QByteArray const stored = ReadFile(TestData(QString(GetParam()) + ".xml"), 1 << 20);
  auto const measurement = FromXml<MeasurementStorage>(stored);
  EXPECT_EQ(ToXml(measurement).toStdString(), XmlElement::Parse(stored).ToBytes().toStdString());
}

INSTANTIATE_TEST_SUITE_P(Programs, StoredDocument, testing::Values("Values", "Straightness"),
                         [](auto const& file) { return std::string(file.param); });

struct MeasurementDocumentTest : SessionFixture {};

TEST_F(MeasurementDocumentTest, AMeasurementOfVersion7Opens) {
  App.Write("Sessions/Values_2019-11-05 101112123/values/data.csv", "1,2\n");
  QString const path = App.Write("Temp/Values.xml", ReadFile(TestData("OldValues.xml"), 1 << 20));
  ASSERT_TRUE(App.Sessions.LoadSession(path).Successful());
  EXPECT_FALSE(App.Current().HasTimestamp());
  EXPECT_EQ(App.Content("/values/data.csv"), "1,2\n");
  auto const part = App.Current().GetPart<ValuesPart>();
  ASSERT_NE(part, nullptr);
  EXPECT_EQ(part->NumberOfSlots, 0);
  EXPECT_TRUE(part->ShakeWarningEnabled);
  EXPECT_EQ(part->Detectors.at(0).DynamicProperties, (QStringList{"battery.percentage", "psd0.V.value"}));
  EXPECT_TRUE(part->Detectors.at(0).IsPoint());
}

TEST_F(MeasurementDocumentTest, ADocumentWithoutARequiredMemberIsRefused) {
  XmlElement const stored = XmlElement::Parse(ReadFile(TestData("Values.xml"), 1 << 20));
  for (QString const name : {"MachineParts", "Externals", "Media", "Name", "Timestamp", "Type"}) {
    XmlElement document = stored;
    std::erase_if(document.Children, [&](XmlElement const& child) { return child.Name == name; });
    std::erase_if(document.Attributes, [&](auto const& attribute) { return attribute.first == name; });
    EXPECT_THROW(FromXml<MeasurementStorage>(document), XmlError) << name.toStdString();
  }
}

TEST(StraightnessPoints, SortByDistanceWithTheUnknownLast) {
  StraightnessMeasurementPointSO unknown, near, far;
  unknown.Distance = NAN;
  far.Distance = 2;
  EXPECT_EQ(unknown.CompareDistance(unknown), 0);
  EXPECT_EQ(unknown.CompareDistance(far), 1);
  EXPECT_EQ(near.CompareDistance(unknown), -1);
  EXPECT_EQ(far.CompareDistance(near), 1);
}

}  // namespace
}  // namespace Kavrel::Orvo

#include "scene/models/Models.h"

#include <gtest/gtest.h>

#include <QMetaEnum>

#include "foundation/Log.h"
#include "foundation/types/Enumerations.h"
#include "scene/SceneContent.h"
#include "scene/models/Catalogue.h"

namespace Kavrel::Orvo {
namespace {

QStringList const Couplings{"ShortFlex", "SpacerShaft", "DetachedCardan"};

QStringList MachineNames() {
  QStringList names;
  QMetaEnum const kinds = QMetaEnum::fromType<TrainItemType>();
  for (int i = 1; i < kinds.keyCount(); ++i)
    if (!Couplings.contains(kinds.key(i))) names << kinds.key(i);
  return names;
}

TEST(Models, EveryDescriptionIsBuiltWithoutAnError) {
  Log::ResetLog();
  for (QString const& name : Models::Names() + MachineNames() + Couplings) Models::Get(name, 3);
  for (LogLine const& line : Log::GetLog(LogLevel::Error)) ADD_FAILURE() << line.Text.toStdString();
  EXPECT_EQ(MachineNames().size(), 23);
}

TEST(Models, FeetCountFromTheLeftAndPivotsFromTheShaftEnd) {
  for (QString const& name : MachineNames()) {
    if (name == "DetachedCardanFixture") continue;
    for (int count = 0; count <= Models::MaxFeet; ++count) {
      SCOPED_TRACE(name.toStdString() + " " + std::to_string(count));
      Models::Info const& model = Models::Get(name, count);
      EXPECT_FALSE(model.Points.contains(QString("F%1").arg(count + 1)));
      float left = model.Points.contains("L-Conn") ? model.Points["L-Conn"].x() : model.Box.Min.x();
      for (int foot = 1; foot <= count; ++foot) {
        QVector3D const at = model.Points.value(QString("F%1").arg(foot));
        EXPECT_GT(at.x(), left);
        EXPECT_EQ(at.y(), Models::Floor);
        EXPECT_LT(at.z(), 0);
        EXPECT_EQ(model.Points.value(QString("F%1_Pivot").arg(count + 1 - foot)), QVector3D(at.x(), 0, 0));
        left = at.x();
      }
      EXPECT_LT(left, model.Points.value("R-Conn", {-99, 0, 0}).x());
      if (count > 0) {
        EXPECT_NEAR(model.Box.Min.y(), Models::Floor, 0.01);
      }
    }
  }
}

TEST(Models, MachinesThatCanStandInTheMiddleHaveTwoShaftEnds) {
  for (QString const name :
       {"GearChange", "GenericMachine", "SupportBearing", "EmptyShaft", "GenericBox", "GenericCylinder"}) {
    Models::Info const& model = Models::Get(name);
    EXPECT_NEAR(model.Points.value("LeftShaft").x(), model.Box.Min.x(), 0.06) << name.toStdString();
    EXPECT_NEAR(model.Points.value("L-Conn").x(), model.Box.Min.x() + 0.75, 0.06) << name.toStdString();
  }
}

TEST(Models, AMirroredModelHasItsBulgeOnTheOtherSide) {
  SceneObject gearbox{.Model = "GearChange", .Place{.Position{10, 0, 0}}};
  EXPECT_NEAR(gearbox.Box().Max.z(), 1.62, 0.01);
  gearbox.IsMirrored = true;
  EXPECT_NEAR(gearbox.Box().Min.z(), -1.62, 0.01);
  EXPECT_LT(gearbox.Point("R-Conn").distanceToPoint({9.25, -1, 0.3f}), 1e-5);
}

TEST(Models, ThePlateIsUnderTheWholeRow) {
  for (Bounds const row : {Bounds{{-4, -1, -1}, {4.3f, 1, 1}}, Bounds{{2, -1, -2}, {35, 1, 1}}}) {
    Bounds const plate = BasePlate(row).Box();
    EXPECT_NEAR(plate.Min.x(), row.Min.x() - 0.45, 0.01);
    EXPECT_NEAR(plate.Max.x(), row.Max.x() + 0.45, 0.01);
    EXPECT_LT(plate.Min.z(), row.Min.z());
    EXPECT_NEAR(plate.Max.y(), Models::Floor, 1e-4);
  }
}

TEST(Catalogue, CopiesPartsAndSkipsWrongStatements) {
  Catalogue const catalogue(
      "Peg: steel box 0 1 2 3 -.5 .5 # comment; steel box 0 99 0 1 0 1\n"
      "Wheel: count 2; Peg bolts at 10 0 0\n  steel box 1 2; Missing; Wheel2\nWheel2: Wheel2");
  Log::ResetLog();
  Bounds const two = catalogue.Build("Wheel", -1).Solids.Box(), four = catalogue.Build("Wheel", 4).Solids.Box();
  EXPECT_LT(two.Min.distanceToPoint({10, -3, -0.5}) + two.Max.distanceToPoint({11, 3, 0.5}), 1e-3);
  EXPECT_LT(four.Min.distanceToPoint({10, -3, -3}) + four.Max.distanceToPoint({11, 3, 3}), 1e-3);
  EXPECT_EQ(Log::GetLog(LogLevel::Error).size(), 6u);
}

}  // namespace
}  // namespace Kavrel::Orvo

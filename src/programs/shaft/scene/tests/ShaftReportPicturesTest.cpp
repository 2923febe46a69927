#include "programs/shaft/scene/ShaftReportPictures.h"

#include <QDir>

#include "programs/shaft/model/tests/MeasuringFixture.h"
#include "programs/shaft/model/tests/ModelReadings.h"
#include "programs/shaft/scene/HorizontalReportScenes.h"

namespace Kavrel::Orvo::Shaft {
namespace {

class ShaftReportPicturesTest : public MeasuringFixture {
 protected:
  using Labels = QMap<QString, double>;

  // The number in each label of the machine view, by field key.
  Labels Numbers(std::optional<int> machine = {}) const {
    Labels numbers;
    for (auto const& input : Pictures.MachineViewContent(machine).Annotations.Inputs)
      if (!input.Value.isEmpty()) numbers[input.Key] = input.Value.section(' ', 0, 0).toDouble();
    return numbers;
  }
  // Also saves the picture, to be looked at.
  static void ExpectDrawn(QString const& name, QImage const& picture) {
    ASSERT_EQ(picture.size(), QSize(1536, 768)) << name.toStdString();
    QDir().mkpath("pictures");
    picture.save("pictures/Report" + name + ".png");
    int movable = 0;
    for (int y = 0; y < picture.height(); y += 4)
      for (int x = 0; x < picture.width(); x += 4)
        movable += qBlue(picture.pixel(x, y)) > qRed(picture.pixel(x, y)) + 30;
    EXPECT_GT(movable, 500) << name.toStdString();
  }

  ShaftReportPictures Pictures{Data, Units, Texts};
};

TEST_F(ShaftReportPicturesTest, EachDimensionOfATrainIsLabelledWithItsOwnDistance) {
  Data.SetMode(ShaftAppMode::Train);
  Data.AddMachine();
  ASSERT_TRUE(Data.TrySetFootCount(1, 3));
  Data.Coupling(1).SetCouplingType(TrainItemType::SpacerShaft);
  for (int machine = 0; machine < 3; ++machine)
    for (int foot = 0; foot <= Data.CurrentFootCount(machine); ++foot)
      Data.SetDistanceValue(machine, foot, 100 * (machine + 1) + foot);
  Data.Coupling(1).SetSM(900);
  Data.Coupling(1).SetSC(80);
  Data.Coupling(1).SetAB(700);
  Data.SetDistanceValue(2, 1, NAN);

  EXPECT_EQ(Numbers(0), (Labels{{"A-F1-F2", 101}, {"A-S-F2", 102}, {"0-S-M", 200}, {"0-S-C", 80}}));
  EXPECT_EQ(Numbers(1), (Labels{{"B-M-F1", 200},
                                {"B-F1-F2", 201},
                                {"B-F2-F3", 202},
                                {"B-S-F3", 203},
                                {"1-S-M", 900},
                                {"1-S-A", 80},
                                {"1-A-B", 700}}));
  EXPECT_EQ(Numbers(2), (Labels{{"C-M-F1", 300}}));
  ExpectDrawn("TrainMachine", Pictures.MachineView(1));
  ExpectDrawn("TrainSoftfoot", Pictures.Softfoot(1));
  ExpectDrawn("TrainV", Pictures.Result(Direction::V));
  EXPECT_TRUE(Pictures.MachineView(3).isNull());
}

TEST_F(ShaftReportPicturesTest, TheCouplingsOfALongTrainAreMarkedWithTheirWorseGradeInEachPlane) {
  Data.SetMode(ShaftAppMode::Train);
  while (Data.MachineCount() < 4) Data.AddMachine();
  ModelMachine machine = Rig.Machine;
  for (int i = 0; i < 3; ++i) {
    EnterDistancesOf(machine, Data, i);
    Data.Coupling(i).SetRPM(1480.0 / 60);
    Data.SetDistanceValue(i, 2, machine.MF1);
  }
  Data.SetDistanceValue(0, 1, machine.F1F2);
  machine.V = {0.5, 0};
  machine.H = {0, 0};
  TakeMeasurementOf(machine, Data, 0);
  machine.V = {0, 0};
  machine.H = {0, 0.003};
  TakeMeasurementOf(machine, Data, 1);

  auto const signs = [&](Direction plane) {
    QStringList names;
    for (ScenePlate const& plate : ReportResultImage(Data, plane).Plates) names << plate.Icon.section('.', -1);
    return names.join(',').toStdString();
  };
  EXPECT_EQ(signs(Direction::V), "Warning,Standard,");
  EXPECT_EQ(signs(Direction::H), "Standard,Warning,");
  ExpectDrawn("GradedV", Pictures.Result(Direction::V));
  ExpectDrawn("GradedH", Pictures.Result(Direction::H));
}

TEST_F(ShaftReportPicturesTest, AMeasuredPairHasAllItsPictures) {
  Rig.Connect();
  Rig.Measure(Handler, MeasurementMethod::NineTwelveThree);
  ExpectDrawn("V", Pictures.Result(Direction::V));
  ExpectDrawn("H", Pictures.Result(Direction::H));
  ExpectDrawn("Machines", Pictures.MachineView());
  ExpectDrawn("Softfoot", Pictures.Softfoot());
  EXPECT_EQ(Pictures.Result(Direction::V, {128, 64}).size(), QSize(384, 192));
  EXPECT_TRUE(Pictures.ShimView().isNull());

  Data.SetMode(ShaftAppMode::Vertical);
  Data.SetBolts(6);
  Data.SetFlangeDiameter(420);
  EXPECT_EQ(Numbers(), (Labels{{"0-S-M", 200}, {"0-S-C", 80}, {"Bolts", 6}, {"FlangeDiameter", 420}}));
  ExpectDrawn("VerticalV", Pictures.Result(Direction::V));
  ExpectDrawn("VerticalH", Pictures.Result(Direction::H));
  ExpectDrawn("VerticalMachine", Pictures.MachineView());
  ExpectDrawn("Shims", Pictures.ShimView());
}

}  // namespace
}  // namespace Kavrel::Orvo::Shaft

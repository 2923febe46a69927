#include "programs/geometry/tests/GeoFixture.h"

namespace Kavrel::Orvo::GeoBase {
namespace {

struct Work {
  char const* Name;
  ProgramType Type;
  int Values;
  std::vector<int> Again{};  // the points that are to be measured again
  int Undone = 0;
};

class ContinueTest : public GeoFixture {
 protected:
  ContinueTest() : GeoFixture(ProgramType::BasicFlatness) {}

  void Begin(Work const& work) {
    Close();
    Sessions.StartSession(work.Type);
    Open();
    GoOn();
    for (int i = 0; i < work.Values; ++i) Take({0.1 * i});
    for (int const point : work.Again) {
      Handler().RemeasurePoint(0, point);
      Answer(0);
    }
    for (int i = 0; i < work.Undone; ++i) Handler().RemoveLastValue();
  }
  void GoOn() {
    Select(UnitType::M);
    if (Data().IsTwist()) Select(UnitType::S, LaserType::PointDualAxis, 70002, 1);
    Go(GeoBaseFSMEvent::Measure);
    Read(0);
  }
  // What the next value does: the marked points before and after it, and all values.
  std::string TakeAndDescribe() {
    auto const& page = Program->MeasurementVM;
    QString text = page.CurrentPoint() + ' ' + page.Message();
    if (Handler().CanTakeValue()) Take({5});
    for (GeoSection const& section : Data().Sections()) {
      text += " |";
      for (auto const& point : section.Points) text += ' ' + QString::number(point.MeasuredVValue);
    }
    Read(NAN);  // the detector is taken away
    return (text + " | " + page.CurrentPoint() + ' ' + page.Message()).toStdString();
  }
};

TEST_F(ContinueTest, ToLeaveAndToGoOnIsAsIfOneHadNeverLeft) {
  constexpr auto Flatness = ProgramType::BasicFlatness, Twist = ProgramType::Twist;
  for (Work const& work : {
           Work{"begun", Flatness, 3},
           Work{"two points again", Flatness, 8, {1, 5}},
           Work{"the first point again", Flatness, 8, {3, 0}},
           Work{"all measured", Flatness, 8},
           Work{"second diagonal", Twist, 4},
           Work{"undone", Twist, 5, {}, 1},
           Work{"all measured", Twist, 6},
       }) {
    Begin(work);
    std::string const expected = TakeAndDescribe();
    for (int way = 0; way < 4; ++way) {
      Begin(work);
      if (way == 3)
        Go(GeoBaseFSMEvent::Result);
      else
        Return(static_cast<Absence>(way));
      GoOn();
      EXPECT_EQ(TakeAndDescribe(), expected) << work.Name << ", way " << way;
    }
  }
}

}  // namespace
}  // namespace Kavrel::Orvo::GeoBase


#include "programs/straightness/tests/StraightnessFixture.h"
#include "programs/straightness/tolerances/StraightnessToleranceCreationVM.h"

namespace Kavrel::Orvo::Straightness {

namespace {

StraightnessToleranceSO VerticalTolerance(QString const& name, double min, double max) {
  StraightnessToleranceSO tolerance;
  tolerance.Name = name;
  tolerance.SetVertical({{.Max = max, .Min = min}});
  return tolerance;
}

class ToleranceTest : public StraightnessFixture {
 protected:
  ToleranceTest() { Service().SetSessionTolerance(Service().Add(VerticalTolerance(" Pump ", -1, 1)), true); }
  StraightnessToleranceService& Service() { return Program->ToleranceService; }
  // Reads the configuration from its file again.
  void StartNew() {
    Close();
    Configuration.ClearCache();
    Sessions.StartSession(ProgramType::Straightness);
    Open();
  }
};

TEST_F(ToleranceTest, OnlySoundTolerancesAreValid) {
  EXPECT_TRUE(Service().Validate(VerticalTolerance("Fan", 0, INFINITY)));
  for (auto const& bad : {VerticalTolerance("pump ", 0, 1), VerticalTolerance("  ", 0, 1),
                          VerticalTolerance("Fan", 1, 1), VerticalTolerance("Fan", NAN, 1)}) {
    EXPECT_THROW(Service().Add(bad), std::invalid_argument);
  }
  auto const& limits = Service().GetSessionTolerance().Vertical();
  EXPECT_TRUE(IsWithinTolerance(limits, 1) && IsWithinTolerance(limits, -1) && IsWithinTolerance({}, NAN));
  EXPECT_TRUE(IsWithinTolerance({{.Max = 0.2, .Min = 0}}, -5e-17));  // the lowest point of a best fit above 0
  EXPECT_FALSE(IsWithinTolerance(limits, 1.001) || IsWithinTolerance(limits, NAN));
}

TEST_F(ToleranceTest, TheBuiltInEntryHasNoLimits) {
  ToleranceInterval const limits{.Max = 1, .Min = 0};
  EXPECT_THROW(Service().Get().front()->SetVertical(limits), std::invalid_argument);
  EXPECT_THROW(Service().Get().front()->SetHorizontal(limits), std::invalid_argument);
  // A file that has some can still be read.
  auto const stored = FromXml<NoStraightnessToleranceSO>(
      QByteArray("<Tolerance><Vertical><Max>1</Max><Min>0</Min></Vertical></Tolerance>"));
  EXPECT_FALSE(stored.Vertical());
}

TEST_F(ToleranceTest, ANewMeasurementStartsWithTheLastUsedOne) {
  StartNew();
  EXPECT_TRUE(IsSameTolerance(Service().GetSessionTolerance(), VerticalTolerance("Pump", -1, 1)));
  // The name of a deleted tolerance is still stored as the last one.
  Service().SetSessionTolerance(Service().Add(VerticalTolerance("Fan", 0, 1)), false);
  Service().Delete("Pump");
  StartNew();
  EXPECT_TRUE(IsBuiltIn(Service().GetSessionTolerance()));
  EXPECT_EQ(Service().Get().size(), 2);
}

TEST_F(ToleranceTest, TheToleranceOfAFileIsAddedToTheListOnlyWhenItIsValid) {
  struct Case {
    StraightnessToleranceSO Foreign;
    QString Name;
    std::size_t ListSize;
  };
  QString const longName(101, 'x');
  for (Case const& one :
       {Case{VerticalTolerance("Pump", -1, 1), "Pump", 2}, Case{VerticalTolerance("Pump", -2, 2), "Pump (1)", 3},
        Case{VerticalTolerance("Pump", -3, 3), "Pump (2)", 4}, Case{VerticalTolerance("Pump", -2, 2), "Pump (1)", 4},
        Case{VerticalTolerance("Fan", 0, 1), "Fan", 5}, Case{VerticalTolerance("FAN", 0, 2), "FAN", 5},
        Case{VerticalTolerance("Upside down", 1, 0), "Upside down", 5},
        Case{VerticalTolerance("Open", 0, INFINITY), "Open", 5},
        Case{VerticalTolerance(longName, 0, 1), longName, 5}}) {
    Data().SetTolerance(std::make_shared<StraightnessToleranceSO>(one.Foreign));
    Reopen();
    EXPECT_EQ(Service().GetSessionTolerance().Name, one.Name);
    EXPECT_EQ(Service().GetSessionTolerance().Vertical()->Max, one.Foreign.Vertical()->Max);
    EXPECT_EQ(Service().Get().size(), one.ListSize) << one.Name.toStdString();
  }
  EXPECT_EQ(StraightnessToleranceService::GenerateToleranceCopyName("Pump(2147483647)"), "Pump(2147483648)");
}

TEST_F(ToleranceTest, TheNameFollowsTheLimitsUntilOneIsTyped) {
  StraightnessToleranceCreationVM input(Service(), Units, false);
  input.SetVMax(0.2);
  input.SetVMin(-0.1);
  EXPECT_FALSE(input.Valid());
  input.SetUseH(false);
  EXPECT_EQ(input.Name(), "V: 0.20/-0.10 (mm)");
  EXPECT_TRUE(input.Valid());
  input.TypeName("PUMP");
  input.SetVMax(0.3);
  EXPECT_FALSE(input.Valid());
  input.TypeName("");
  input.SetVMax(0.4);
  input.SubmitToleranceCommand()->Execute();
  EXPECT_EQ(Service().GetSessionTolerance().Name, "V: 0.40/-0.10 (mm)");
  Service().Delete("V: 0.40/-0.10 (mm)");
  EXPECT_TRUE(IsBuiltIn(Service().GetSessionTolerance()));
}

}  // namespace

}  // namespace Kavrel::Orvo::Straightness

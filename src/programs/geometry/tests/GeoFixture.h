#pragma once

#include "gui/dialogs/popups/Dialog.h"
#include "programs/framework/tests/ProgramFixture.h"
#include "programs/geometry/GeoBaseProgram.h"

namespace Kavrel::Orvo::GeoBase {

// The program on its measurement page, with connected detectors that see the laser.
class GeoFixture : public RunningProgram<GeoBaseProgram> {
 protected:
  explicit GeoFixture(ProgramType type) : RunningProgram(type) {
    Select(UnitType::M);
    if (type == ProgramType::Twist) Select(UnitType::S, LaserType::PointDualAxis, 70002, 1);
    Go(GeoBaseFSMEvent::Measure);
    Read(0);
  }

  GeoBaseDataModel& Data() { return Program->DataModel; }
  GeoBaseMeasurementModel& Model() { return Program->MeasurementModel; }
  GeoSectionMeasurementHandler& Handler() { return Model().SectionHandler; }
  void Go(GeoBaseFSMEvent step) { Program->Fsm.Fire(step); }
  std::pair<int, int> Active() { return {Handler().ActiveSection(), Handler().ActivePoint()}; }

  // M is this far above the beam; the device itself reports the opposite sign.
  void Read(double height) {
    Model().M()->UpdateProperties({{Property::Psd0X, 0.0}, {Property::Psd0Y, -height}, {Property::IncXY, 0.0}});
    Manager.DeviceUpdated(*Model().M());
  }
  void Take(std::vector<double> const& heights) {
    for (double const height : heights) {
      Read(height);
      ASSERT_TRUE(Handler().CanTakeValue());
      Handler().TakeValue();
      for (int i = 0; i < 2000 && Handler().Acquiring(); ++i) Read(height);
      ASSERT_FALSE(Handler().Acquiring());
    }
  }
  void SetPointCount(int count) {
    Go(GeoBaseFSMEvent::Prepare);
    Data().SetNumberOfMeasurePoints(count);
    Go(GeoBaseFSMEvent::Measure);
  }
  void SetSpacings(std::vector<double> const& spacings) {
    for (int i = 0; i < std::ssize(spacings); ++i) Data().SetSpacing(i, spacings[i]);
  }
  // Taps a button of the open question.
  void Answer(int button) {
    ASSERT_FALSE(Over.Popups.List().empty());
    dynamic_cast<Dialog&>(*Over.Popups.List().back()->Content()).Buttons.At(button)->Action->Execute();
    Run(1);
  }

  void ExpectValues(std::vector<double> const& values, double tolerance = 1e-6) {
    ASSERT_EQ(Data().Entity.Points().size(), values.size());
    for (int i = 0; GridPoint const& point : Data().Entity.Points())
      EXPECT_NEAR(point->Value(), values[i++], tolerance) << point->Label.toStdString();
  }
  std::string ReferenceLabels() {
    QStringList labels;
    for (auto const& row : Program->ResultVM.Table.ResultPoints)
      if (row->IsReference()) labels << row->MeasurementPoint();
    return labels.join(' ').toStdString();
  }
  GeoBasePart& Part() { return *Sessions.CurrentSession()->GetPart<GeoBasePart>(); }
  CartesianEntitySO& StoredGrid() { return dynamic_cast<CartesianEntitySO&>(*Part().Entities.front()); }
};

}  // namespace Kavrel::Orvo::GeoBase

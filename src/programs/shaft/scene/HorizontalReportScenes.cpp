#include "programs/shaft/scene/HorizontalReportScenes.h"

#include <algorithm>

#include "programs/shaft/model/ShaftCalcContext.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/scene/RowPicture.h"
#include "programs/shaft/scene/measuring/DetectorModels.h"
#include "programs/shaft/scene/misalignment/ShaftMachineRotator.h"
#include "programs/shaft/scene/misalignment/TrainMachineRotation.h"
#include "scene/models/Models.h"

namespace Kavrel::Orvo::Shaft {
namespace {

ShaftSetupArranger ArrangedRow(ShaftDataModel const& model) {
  ShaftSetupArranger row;
  row.UpdateMachineImages(SetupKeys(model), model.SetupIsMirrored());
  return row;
}

// Colours each coupling's label by its worse grade. In a long train it also gets the grade's icon.
void GradePlates(QList<ScenePlate>& plates, ShaftCalcContext const& context, Direction plane) {
  static QStringList const signs{"Warning", "Minimal", "Standard", "Precision"};
  for (int i = 0; i < plates.size(); ++i) {
    CalcContextCoupling const& coupling = context.Couplings().at(i);
    CalcResult const result = coupling.CalcResult();
    int const level =
        1 + (plane == Direction::V ? std::min(result.VerticalToleranceValue1, result.VerticalToleranceValue2)
                                   : std::min(result.HorizontalToleranceValue1, result.HorizontalToleranceValue2));
    auto const& table = coupling.Meta->Tolerances().CurrentTable();
    if (level < 0 || !table) continue;
    plates[i].Background = table->GetToleranceLevelBackgroundColor(level);
    plates[i].TextColor = table->GetToleranceLevelForegroundColor(level);
    if (context.Machines().size() > 3)
      plates[i].Icon = "Icon.Shaft.Adjust.Tolerance." + signs.value(level, signs.last());
  }
}

SceneContent DimensionedPair(RowPicture& picture, ShaftSetupArranger const& row, int coupling,
                             QList<EnabledAnnotations> const& enabled) {
  picture.DrawMachines();
  DrawDetectors(picture.Content, row, coupling);
  DrawBeams(picture.Content, row);
  picture.DrawAnnotations(enabled, true);
  picture.Content.Objects << BasePlate(row.Box());
  picture.LookAt(row.Box(2 * coupling, 2 * coupling + 2), Direction::V);
  picture.Content.Camera.Subject << picture.Content.Annotations.Points();
  return picture.Content;
}

}  // namespace

SceneContent ReportResultImage(ShaftDataModel const& model, Direction plane) {
  ShaftSetupArranger const row = ArrangedRow(model);
  ShaftCalcContext const context(model, CalculationObjectType::AsLeft, false);
  RowPicture picture(row, ShaftVisualState::Report);
  picture.Motions = ShaftMachineRotator().Rotate(row, plane, TrainMachineValues(context, plane));
  picture.DrawMachines();
  picture.DrawGuideLines(model, false);
  picture.DrawTextPlates(model, 0, model.CouplingCount(),
                         plane == Direction::V ? QVector3D(0, 2, 0) : QVector3D(0, 0, -2 * row.Front()));
  GradePlates(picture.Content.Plates, context, plane);
  // The picture's edge would cut a shadow off.
  for (SceneObject& object : picture.Content.Objects) object.HasShadow = false;
  Bounds subject = picture.Box(0, row.Count() - 1);
  if (plane == Direction::V) {
    picture.DrawShims(std::min(subject.Min.y(), Models::Floor - 0.24f));
    subject = subject.United(picture.Content.Objects.last().Box());
  }
  picture.LookAt(subject, plane);
  for (ScenePlate const& plate : picture.Content.Plates)
    picture.Content.Camera.Subject << plate.Position * QVector3D(1, 1.3f, 1.3f);
  return picture.Content;
}

SceneContent ReportMachineImage(ShaftDataModel const& model) {
  ShaftSetupArranger const row = ArrangedRow(model);
  RowPicture picture(row, ShaftVisualState::Report);
  return DimensionedPair(picture, row, 0, PrepareAnnotations(row.Count(), 0, model.ShowSDistances()));
}

SceneContent ReportMachineImage(ShaftDataModel const& model, int machineIndex) {
  ShaftSetupArranger const row = ArrangedRow(model);
  RowPicture picture(row, ShaftVisualState::Report);
  if (machineIndex < 0 || machineIndex >= model.MachineCount()) return DimensionedPair(picture, row, 0, {});
  bool const isLast = machineIndex == model.MachineCount() - 1;
  picture.States[2 * machineIndex + (isLast ? -2 : 2)] = ShaftVisualState::InActive;
  return DimensionedPair(picture, row, isLast ? machineIndex - 1 : machineIndex,
                         ReportAnnotations(row.Count(), machineIndex, model.ShowSDistances()));
}

SceneContent ReportSoftfootImage(ShaftDataModel const& model) {
  ShaftSetupArranger const row = ArrangedRow(model);
  RowPicture picture(row, ShaftVisualState::Report);
  picture.DrawMachines();
  picture.LookAt(row.Box(), Direction::H);
  return picture.Content;
}

SceneContent ReportSoftfootImage(ShaftDataModel const& model, int machineIndex) {
  if (machineIndex < 0 || machineIndex >= model.MachineCount()) return {};
  ShaftSetupArranger const row = ArrangedRow(model);
  RowPicture picture(row, ShaftVisualState::Hidden);
  picture.States[2 * machineIndex] = ShaftVisualState::Report;
  picture.DrawMachines();
  picture.LookAt(row[2 * machineIndex].Box, Direction::H);
  return picture.Content;
}

}  // namespace Kavrel::Orvo::Shaft

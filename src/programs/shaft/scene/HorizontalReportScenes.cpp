/*
 * Builds the still pictures of a horizontal row for the report, each from a const model and with
 * no state kept between calls. Each picture arranges a row of its own, with machines in even slots
 * and couplings in odd ones, and hands it by reference to a RowPicture. States and poses are set
 * first, then the models are drawn, then the camera is aimed. Aiming replaces the whole camera, so
 * extra points that must stay in view are added after it.
 */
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
  // Plate i belongs to coupling i only because the plates were drawn from coupling 0 on and
  // nothing else has added plates yet. A row that is no train has no plates, so nothing happens.
  for (int i = 0; i < plates.size(); ++i) {
    CalcContextCoupling const& coupling = context.Couplings().at(i);
    CalcResult const result = coupling.CalcResult();
    // The worse grade is the smaller value, shifted by one to index the table: values 2 and 0 give
    // level 1, "Minimal". A value of -1 gives level 0, "Warning"; with anything lower the plate
    // keeps its plain look.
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

// Puts the soft foot number beside each foot, and makes room for it.
void NumberFeet(SceneContent& content, ShaftMachineSlot const& machine) {
  QList<QVector3D> const feet = machine.CornerFeet();
  for (int i = 0; i < feet.size(); ++i) {
    float const side = i < 2 ? -1 : 1;
    // The two numbers of a single foot pair stand side by side.
    float const aside = feet[0] != feet[1] ? 0 : i == 0 || i == 3 ? -0.5f : 0.5f;
    // For a single pair, number 1 lands at x - 0.5 and number 2 at x + 0.5, both 0.75 towards
    // negative z. Numbers 3 and 4 go to the other side in the opposite order.
    QVector3D const place = feet[i] + QVector3D(aside, 0, 0.75f * side);
    content.Plates << ScenePlate{.Position = place, .Text = QString::number(i + 1), .Scale = 1.4f, .IsRound = true};
    content.Camera.Subject << place + QVector3D(0, 0, 0.4f * side);
  }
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
    // The plate's top lies 0.24 below the floor, or lower when a machine's box reaches further
    // down. DrawShims appends the plate as the last object, and the next line relies on that to
    // take it into view.
    picture.DrawShims(std::min(subject.Min.y(), Models::Floor - 0.24f));
    subject = subject.United(picture.Content.Objects.last().Box());
  }
  picture.LookAt(subject, plane);
  // Pushes the label points outwards to leave room for the plates: a label at y 2 counts as 2.6. x
  // stays as it is.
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
  // The neighbour is the next machine, or the previous one for the last: in a row of three,
  // machine 1 dims slot 4 and machine 2 dims slot 2.
  picture.States[2 * machineIndex + (isLast ? -2 : 2)] = ShaftVisualState::InActive;
  return DimensionedPair(picture, row, isLast ? machineIndex - 1 : machineIndex,
                         ReportAnnotations(row.Count(), machineIndex, model.ShowSDistances()));
}

SceneContent ReportSoftfootImage(ShaftDataModel const& model) {
  ShaftSetupArranger const row = ArrangedRow(model);
  RowPicture picture(row, ShaftVisualState::Report);
  picture.DrawMachines();
  picture.LookAt(row.Box(), Direction::H);
  for (int const slot : {0, 2}) NumberFeet(picture.Content, row[slot]);
  return picture.Content;
}

SceneContent ReportSoftfootImage(ShaftDataModel const& model, int machineIndex) {
  if (machineIndex < 0 || machineIndex >= model.MachineCount()) return {};
  ShaftSetupArranger const row = ArrangedRow(model);
  RowPicture picture(row, ShaftVisualState::Hidden);
  // The other slots stay hidden, so they add neither models nor points.
  picture.States[2 * machineIndex] = ShaftVisualState::Report;
  picture.DrawMachines();
  picture.LookAt(row[2 * machineIndex].Box, Direction::H);
  NumberFeet(picture.Content, row[2 * machineIndex]);
  return picture.Content;
}

}  // namespace Kavrel::Orvo::Shaft

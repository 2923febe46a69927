#pragma once

#include "calculations/shaft/IOffsetAngle.h"
#include "programs/shaft/scene/setup/PartAnnotations.h"

namespace Kavrel::Orvo::Shaft {

class ShaftDataModel;

// The look of a machine.
enum class ShaftVisualState {
  Prepare,
  Distance,
  Measure,
  SoftfootMeasure,
  Result,
  Report,
  Thermal,
  ThermalNotset,
  InActive,
  Hidden
};

// One key for each machine and coupling of the setup, in the order of the slots.
QList<MachineKey> SetupKeys(ShaftDataModel const& model);

// Puts a picture of the row together. Set the members first, then call the Draw functions.
class RowPicture {
 public:
  RowPicture(ShaftSetupArranger const& row, ShaftVisualState state);

  // By slot.
  QList<ShaftVisualState> States;
  QList<Pose> Motions;
  QList<float> ShaftAngles;
  // The slot of the machine that is painted as the stationary one.
  int Stationary = 0;
  float FadeTime = 1;
  SceneContent Content;

  // The models, and points for the page's own items: "Slot2", "B-F1", "0-S", "0-C", "0-M".
  void DrawMachines();
  // After DrawMachines, for a machine that was moved to the right: its left hub stays, and the shaft reaches it.
  void DrawLongerShaft(int slot);
  // Replaces the dimensions. With keys, only by those of these fields.
  void DrawAnnotations(QList<EnabledAnnotations> const& enabled, bool inReport,
                       std::optional<QStringList> const& keys = {});
  void DrawLockedFootIcons(ShaftDataModel const& model);
  // The labels of `count` couplings of a train, at an offset from their centres. Plate i is that of coupling first + i.
  void DrawTextPlates(ShaftDataModel const& model, int first, int count, QVector3D offset);
  // The solid reference line and a dashed line along the shaft of each machine that can move.
  void DrawGuideLines(ShaftDataModel const& model, bool isThermal);
  // For a view from the side: a base plate with its top at this height, and shims from there up to each foot. The last
  // machine was moved by `closer` towards the others.
  void DrawShims(float level, float closer = 0);

  // Around the machines in these slots that are not hidden, where they are now.
  Bounds Box(int first, int last) const;
  // A straight view of a plane, from the viewer's side or from above.
  void LookAt(Bounds const& subject, Direction plane);
  // A view in perspective from the viewer's side; a positive `turn` walks towards the last machine.
  void LookAt(QList<QVector3D> const& subject, float turn, float pitch);

 private:
  void DrawCoupling(int slot);
  void AddPoints(int slot);
  void Add(SceneObject object, int slot);
  bool IsShown(int slot) const { return States[slot] != ShaftVisualState::Hidden; }
  QVector3D InFront(QVector3D point) const { return {point.x(), point.y(), m_Row.Front() * std::abs(point.z())}; }

  ShaftSetupArranger const& m_Row;
};

}  // namespace Kavrel::Orvo::Shaft

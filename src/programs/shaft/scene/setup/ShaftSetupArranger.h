#pragma once

#include <QList>

#include "programs/shaft/model/ShaftSetupDatabase.h"
#include "scene/SceneContent.h"

namespace Kavrel::Orvo::Shaft {

// One machine or coupling of the row, at rest.
struct ShaftMachineSlot {
  TrainItemType Type{};
  QString Tag;
  SceneObject Model;
  Bounds Box;
  // The model's points in scene coordinates. Their names follow the row: "L-Conn", "LeftShaft" and "F1" are on the
  // left, also when the model is turned round.
  QMap<QString, QVector3D> Points;

  std::optional<QVector3D> Point(QString const& name) const;
  // The points whose names are this prefix and 1, 2, …
  QList<QVector3D> Numbered(QString const& prefix) const;
  // From left to right, on the floor at the -z side.
  QList<QVector3D> Feet() const { return Numbered("F"); }
  // The feet of the first and last pair as soft foot numbers them: left and right at -z, right and left at +z.
  QList<QVector3D> CornerFeet() const;
};

// Lines up machines and couplings along the x axis. Slot 2i is machine i, slot 2i + 1 is coupling i.
class ShaftSetupArranger {
 public:
  // A mirrored setup is the same row seen from +z; only the models' fronts change sides.
  void UpdateMachineImages(QList<MachineKey> const& keys, bool isMirrored);

  QList<MachineKey> const& MachineKeys() const { return m_Keys; }
  QList<ShaftMachineSlot> const& Slots() const { return m_Slots; }
  ShaftMachineSlot const& operator[](int slot) const { return m_Slots.at(slot); }
  int Count() const { return int(m_Slots.size()); }
  bool IsMirrored() const { return m_IsMirrored; }
  // The sign of z on the viewer's side.
  float Front() const { return m_IsMirrored ? 1 : -1; }

  // Around the slots from `first` to `last`, as far as they exist.
  Bounds Box(int first, int last) const;
  Bounds Box() const { return Box(0, Count() - 1); }
  QVector3D GetCenterPos(int slot) const { return m_Slots.at(slot).Box.Center(); }

 private:
  void LineUp();
  void Connect();

  QList<MachineKey> m_Keys;
  QList<ShaftMachineSlot> m_Slots;
  bool m_IsMirrored = false;
};

// "A-", "B-" … and "0-", "1-" …: the start of the keys of fields and points.
QString GetMachinePrefix(int machine);
QString GetCouplingPrefix(int coupling);

}  // namespace Kavrel::Orvo::Shaft

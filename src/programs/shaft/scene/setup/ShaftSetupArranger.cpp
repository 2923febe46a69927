/*
 * Builds the row of machines and couplings from their keys and keeps the named points in step with
 * the models. UpdateMachineImages makes each slot on its own, turned end for end where needed,
 * then LineUp pushes the slots together along x, and Connect fits the machines' connectors to the
 * detectors. Later queries read the points and boxes that these steps leave behind.
 */
#include "programs/shaft/scene/setup/ShaftSetupArranger.h"

#include <algorithm>

#include "foundation/types/Prefix.h"
#include "platform/EnumName.h"
#include "scene/models/Models.h"

namespace Kavrel::Orvo::Shaft {
namespace {

QString FootName(qsizetype index) { return QStringLiteral("F%1").arg(index + 1); }

// The name of a point after its model was turned end for end.
QString FlippedPointName(QString const& name, qsizetype feet) {
  static QMap<QString, QString> const opposites{
      {"L-Conn", "R-Conn"}, {"R-Conn", "L-Conn"}, {"LeftShaft", "RightShaft"}, {"RightShaft", "LeftShaft"}};
  // The turn reverses the order of the feet along x, so their numbers are reversed too: of four
  // feet, F1 becomes F4 and F2 becomes F3.
  for (qsizetype i = 0; i < feet; ++i) {
    if (name == FootName(i)) return FootName(feet - 1 - i);
  }
  return opposites.value(name, name);
}

void FlipAlongForward(ShaftMachineSlot& slot) {
  qsizetype const feet = slot.Feet().size();
  // A second map is needed because names trade places; renaming in place would overwrite a point
  // that is still to be read.
  QMap<QString, QVector3D> flipped;
  for (auto const& [name, point] : slot.Points.asKeyValueRange())
    flipped[FlippedPointName(name, feet)] = {-point.x(), point.y(), point.z()};
  slot.Points = flipped;
  // A half turn about the y axis. It reverses z for the model as well, while the points above keep
  // theirs.
  slot.Model.Place.Rotation = QQuaternion(0, 0, 1, 0);
}

ShaftMachineSlot MakeSlot(MachineKey const& key, int position, bool isLast, bool setupIsMirrored) {
  bool const isMachine = position % 2 == 0;
  ShaftMachineSlot slot;
  slot.Type = key.MachineType;
  slot.Tag = key.Tag;
  // A foot count of -1 goes to couplings and to machines with more feet than the models provide
  // for.
  slot.Model = {.Name = QStringLiteral("Machine%1").arg(position),
                .Model = EnumName(key.MachineType),
                .Count = isMachine && key.FootCount <= Models::MaxFeet ? key.FootCount : -1,
                .IsMirrored = setupIsMirrored != isLast};
  slot.Points = Models::Get(slot.Model.Model, slot.Model.Count).Points;
  // A machine with one shaft end would turn its back on the coupling.
  bool const isFlipped = key.IsFlipped && slot.Points.contains("L-Conn");
  // The last slot is turned by default so that it faces the coupling on its left; a flipped key
  // there cancels that turn.
  if (isFlipped != isLast) FlipAlongForward(slot);
  return slot;
}

// Where a slot meets its neighbour. A machine without a shaft on that side meets it with its body.
float ConnectorX(ShaftMachineSlot const& slot, bool isRight) {
  if (auto const connector = slot.Point(isRight ? "R-Conn" : "L-Conn")) return connector->x();
  if (auto const shaftEnd = slot.Point(isRight ? "M" : "S")) return shaftEnd->x();
  // Asks the model, as LineUp needs the first joint before it has filled slot.Box.
  return (isRight ? slot.Model.Box().Max : slot.Model.Box().Min).x();
}

}  // namespace

std::optional<QVector3D> ShaftMachineSlot::Point(QString const& name) const {
  auto const found = Points.constFind(name);
  return found == Points.cend() ? std::nullopt : std::optional(*found);
}

QList<QVector3D> ShaftMachineSlot::Numbered(QString const& prefix) const {
  // Counting stops at the first gap, so F1, F2 and F4 give two points.
  QList<QVector3D> points;
  while (auto const point = Point(prefix + QString::number(points.size() + 1))) points << *point;
  return points;
}

QList<QVector3D> ShaftMachineSlot::CornerFeet() const {
  QList<QVector3D> const feet = Feet();
  if (feet.empty()) return {};
  auto const at = [](QVector3D foot, float side) { return QVector3D(foot.x(), foot.y(), side * std::abs(foot.z())); };
  // The corners run round the outline, so that neighbours in the list are neighbours on the
  // machine. A single foot gives each side's corner twice.
  return {at(feet.first(), -1), at(feet.last(), -1), at(feet.last(), 1), at(feet.first(), 1)};
}

void ShaftSetupArranger::UpdateMachineImages(QList<MachineKey> const& keys, bool isMirrored) {
  m_Keys = keys;
  m_IsMirrored = isMirrored;
  m_Slots.clear();
  for (int i = 0; i < keys.size(); ++i) m_Slots << MakeSlot(keys[i], i, i == keys.size() - 1, isMirrored);
  // Connect copies detector positions between slots, which makes sense only once LineUp has put
  // all points into the row's coordinates.
  LineUp();
  Connect();
}

// The first machine's connector is at x = 0, so the rest of the row keeps its place when that machine is exchanged.
void ShaftSetupArranger::LineUp() {
  float joint = 0;
  for (int i = 0; i < Count(); ++i) {
    ShaftMachineSlot& slot = m_Slots[i];
    // The first slot is placed by its right side, the others by their left. With its connector at
    // 2 the first moves by -2; a coupling from -1 to 1 then moves by 1 and leaves the next joint
    // at 2.
    QVector3D const shift(joint - ConnectorX(slot, i == 0), 0, 0);
    slot.Model.Place = slot.Model.Place.Moved(shift);
    for (QVector3D& point : slot.Points) point += shift;
    slot.Box = slot.Model.Box();
    joint = ConnectorX(slot, true);
  }
}

// Puts the machines' connectors straight below the detectors.
void ShaftSetupArranger::Connect() {
  auto const connect = [](ShaftMachineSlot& machine, QString const& connector, QVector3D detector) {
    // Only x and z follow the detector; the connector keeps its height.
    if (auto const point = machine.Point(connector))
      machine.Points[connector] = {detector.x(), point->y(), detector.z()};
  };
  for (int i = 1; i + 1 < Count(); i += 2) {
    ShaftMachineSlot &left = m_Slots[i - 1], &coupling = m_Slots[i];
    auto const s = left.Point("SDetectorPosition"), m = left.Point("MDetectorPosition");
    // Here the left machine determines where the detectors are. This has to precede the connect
    // calls, which read the changed points.
    if (coupling.Type == TrainItemType::DetachedCardan && s && m) {
      coupling.Points["S"].setX(s->x());
      coupling.Points["M"].setX(m->x());
    }
    connect(left, "R-Conn", coupling.Points.value("S"));
    connect(m_Slots[i + 1], "L-Conn", coupling.Points.value("M"));
  }
}

Bounds ShaftSetupArranger::Box(int first, int last) const {
  QList<QVector3D> corners;
  // The range is cut to the row, so a caller may reach past either end: -1 to 1 covers slots 0 and
  // 1.
  for (int i = std::max(first, 0); i <= last && i < Count(); ++i) corners << m_Slots[i].Box.Min << m_Slots[i].Box.Max;
  return Bounds::Around(corners);
}

QString GetMachinePrefix(int machine) { return Prefix::IndexToPrefix(machine) + '-'; }

QString GetCouplingPrefix(int coupling) { return QString::number(coupling) + '-'; }

}  // namespace Kavrel::Orvo::Shaft

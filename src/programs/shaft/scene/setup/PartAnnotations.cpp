/*
 * Declares the dimensions that are drawn and entered on a shaft setup. PrepareAnnotations and
 * ReportAnnotations choose the slots, and DeclareAnnotations walks over the row, with machines on
 * even slots and couplings on odd ones. Machines and some couplings put their distances on a
 * common line at the floor, while the distance between the detectors and the speed field sit above
 * them.
 */
#include "programs/shaft/scene/setup/PartAnnotations.h"

#include "scene/models/Models.h"

namespace Kavrel::Orvo::Shaft {
namespace {

using Dimensions::Annotation;
using Dimensions::RenderEnvironment;

// All dimensions on the floor share one line: below the base plate, and in the scene also in front of it.
constexpr float FloorLineY = Models::Floor - 0.3f;
constexpr float FloorLineZ = -1.6f;
constexpr QVector3D BelowLine{0, -0.12f, 0}, AboveLine{0, 0.12f, 0};
constexpr QVector3D DetectorLineOffset{0, 0.12f, 0};
constexpr float SpeedFieldDistance = 0.95f;

class Declaration {
 public:
  // A list shorter than the row counts as None for the remaining slots.
  Declaration(ShaftSetupArranger const& row, QList<EnabledAnnotations> const& enabled)
      : m_Row(row), m_Enabled(enabled) {
    for (int i = 0; i < row.Count(); ++i) {
      if (enabled.value(i)) i % 2 == 0 ? FootMachine(i) : Coupling(row[i]);
    }
  }

  QList<Annotation> Annotations;

 private:
  // A machine's connector, under the name of the detector above it.
  std::optional<Annotation> Connector(int slot, EnabledAnnotation side) {
    bool const isLeft = side == EnabledAnnotation::Left;
    int const neighbour = isLeft ? slot - 1 : slot + 1;
    if (neighbour < 0 || neighbour >= m_Row.Count()) return {};
    // The machine's own flag is needed only if the neighbour shows nothing. Reading
    // m_Enabled[slot] directly relies on the constructor calling FootMachine just for slots with a
    // nonzero entry.
    if (!m_Enabled.value(neighbour) && !m_Enabled[slot].testFlag(side)) return {};
    QString const name = isLeft ? "M" : "S";
    auto const detector = m_Row[neighbour].Point(name);
    return detector ? std::optional(Plumb(name, *detector)) : std::nullopt;
  }

  void FootMachine(int slot) {
    QString const& tag = m_Row[slot].Tag;
    QList<Annotation> feet;
    for (QVector3D const& foot : m_Row[slot].Feet())
      feet << Annotation{QStringLiteral("F%1").arg(feet.size() + 1), foot};
    auto const left = Connector(slot, EnabledAnnotation::Left), right = Connector(slot, EnabledAnnotation::Right);
    if (feet.isEmpty()) {
      // Without feet the only dimension left is the one from connector to connector, which needs
      // both.
      if (left && right) OnFloor(*left, *right, tag);
      return;
    }
    if (left) OnFloor(*left, feet.first(), tag);
    for (qsizetype i = 1; i < feet.size(); ++i) OnFloor(feet[i - 1], feet[i], tag);
    if (right) OnFloor(*right, feet.last(), tag);
  }

  void Coupling(ShaftMachineSlot const& slot) {
    auto const plumb = [&](QString const& name) { return Plumb(name, slot.Points.value(name)); };
    float const top = Models::Get("DetectorS").Points.value("Top").y();
    // Both ends take their height from the top of the detector model, so the line between them is
    // level.
    Annotation const s{"S", {slot.Points.value("S").x(), top, 0}};
    Annotation m{"M", {slot.Points.value("M").x(), top, 0}};
    m.Distances << Dimensions::Distance{.Other = s.Position,
                                        .Offset = DetectorLineOffset,
                                        .InputKey = Annotation::MkKey(s, m, slot.Tag),
                                        .InputOffset = AboveLine,
                                        .InputLineOffset = 0.5f};
    Annotation speed{"RPM", s.Position + DetectorLineOffset + AboveLine - QVector3D(SpeedFieldDistance, 0, 0)};
    speed.Distances << Dimensions::Distance{.InputKey = slot.Tag + "RPM", .RenderIn = RenderEnvironment::Scene};
    Annotations << m << speed;
    if (slot.Type == TrainItemType::ShortFlex) OnFloor(plumb("S"), plumb("C"), slot.Tag);
    if (slot.Type == TrainItemType::SpacerShaft) {
      OnFloor(plumb("S"), plumb("A"), slot.Tag);
      OnFloor(plumb("A"), plumb("B"), slot.Tag);
    }
  }

  // The point on the floor below a point of the shaft, with a guide line up to the coupling's rim.
  static Annotation Plumb(QString const& name, QVector3D point) {
    return {name, {point.x(), Models::Floor, 0}, {}, {{point.x(), -0.45f, 0}}};
  }

  void OnFloor(Annotation from, Annotation to, QString const& tag) {
    // Made before the swap, so the key depends on the order of the arguments and not on where the
    // points lie.
    QString const key = Annotation::MkKey(from, to, tag);
    // The line starts at the point that is nearer to it, so that its extension lines do not cross the machine.
    if (std::abs(from.Position.z()) > std::abs(to.Position.z())) std::swap(from, to);
    // The offset cancels the point's own position, which brings every such line to the same place:
    // a foot at z = -1.1 gets -0.5 and its line lies at -1.6.
    Dimensions::Distance scene{.Other = from.Position,
                               .Offset = {0, FloorLineY - to.Position.y(), FloorLineZ + std::abs(to.Position.z())},
                               .Horizontal = true,
                               .InputKey = key,
                               .InputOffset = BelowLine,
                               .InputLineOffset = 0.5f,
                               .RenderIn = RenderEnvironment::Scene};
    // The same dimension under the same key, for the report: it keeps the drop to the floor line
    // but not the shift to the front.
    Dimensions::Distance report = scene;
    report.Offset.setZ(0);
    report.Horizontal = false;
    report.RenderIn = RenderEnvironment::Report;
    to.Distances = {scene, report};
    Annotations << from << to;
  }

  // Held by reference, which is enough because DeclareAnnotations uses the object within a single
  // statement.
  ShaftSetupArranger const& m_Row;
  QList<EnabledAnnotations> const& m_Enabled;
};

// `first` has to be 0 or more; at the upper end the range is cut off at the row's last slot.
QList<EnabledAnnotations> EnableSlots(int slotCount, int first, int count, bool showSDistances,
                                      EnabledAnnotation value) {
  QList<EnabledAnnotations> enabled(slotCount);
  for (int i = first; i < first + count && i < slotCount; ++i) {
    // Slot 0, the first machine of the train, shows its dimensions only on request.
    if (i > 0 || showSDistances) enabled[i] = value;
  }
  return enabled;
}

}  // namespace

QList<Annotation> DeclareAnnotations(ShaftSetupArranger const& row, QList<EnabledAnnotations> const& enabled) {
  return Declaration(row, enabled).Annotations;
}

QList<EnabledAnnotations> PrepareAnnotations(int slotCount, int firstMachine, bool showSDistances) {
  // Three machines and the two couplings between them make five slots: machine 1 gives slots 2 to
  // 6.
  return EnableSlots(slotCount, 2 * firstMachine, 5, showSDistances, EnabledAnnotation::Middle);
}

QList<EnabledAnnotations> ReportAnnotations(int slotCount, int machine, bool showSDistances) {
  // Machine 1 gives slots 2 and 3. All is needed for the dimension towards slot 1, which is not
  // enabled itself.
  return EnableSlots(slotCount, 2 * machine, 2, showSDistances, EnabledAnnotation::All);
}

}  // namespace Kavrel::Orvo::Shaft

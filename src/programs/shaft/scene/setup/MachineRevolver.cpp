/*
 * Animates the choice of a machine type as a turning wheel. Tick notices that the row has another
 * type in the slot and sets a lag, which later ticks count down to 0; Models places the candidates
 * by that lag.
 */
#include "programs/shaft/scene/setup/MachineRevolver.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "persistence/document/TrainItemTypes.h"

namespace Kavrel::Orvo::Shaft {

// IndexOf searches m_Types, so that member must stay declared ahead of m_Current.
MachineRevolver::MachineRevolver(ShaftSetupArranger const& row, int slot)
    : m_Slot(slot),
      m_Types(slot > 0 && slot < row.Count() - 1 ? TrainItemTypes::MiddleMachineTypesArray()
                                                 : TrainItemTypes::SelectableMachineTypesArray()),
      m_Current(IndexOf(row[slot].Type)) {}

int MachineRevolver::IndexOf(TrainItemType type) const {
  auto const found = std::ranges::find(m_Types, type);
  return found == m_Types.end() ? -1 : int(found - m_Types.begin());
}

int MachineRevolver::Wrap(int index) const {
  int const count = int(m_Types.size());
  // The remainder of a negative index is negative, hence the added count: with 8 types, -1 becomes
  // 7.
  return (index % count + count) % count;
}

bool MachineRevolver::Tick(ShaftSetupArranger const& row) {
  if (int const current = IndexOf(row[m_Slot].Type); current != m_Current) {
    // Takes the shorter way round: with 8 types, 7 to 0 is one step forward, 0 to 7 one step back.
    bool const isForward = Wrap(current - m_Current) <= int(m_Types.size()) / 2;
    m_Lag = m_Current < 0 || current < 0 ? 0 : isForward ? FramesPerStep : -FramesPerStep;
    m_Current = current;
    return true;
  }
  if (m_Lag == 0) return false;
  m_Lag -= m_Lag > 0 ? 1 : -1;
  return true;
}

QList<SceneObject> MachineRevolver::Models(ShaftSetupArranger const& row) const {
  if (m_Current < 0) return {row[m_Slot].Model};
  QList<SceneObject> models;
  for (int step = -2; step <= 2; ++step) {
    // Right after a step forward the lag is 10, so the new type stands at place 1 and the one
    // before it at 0.
    float const place = step + float(m_Lag) / FramesPerStep;
    if (std::abs(place) > 1.5f) continue;
    int const index = Wrap(m_Current + step);
    QList<MachineKey> keys = row.MachineKeys();
    // Only the chosen type keeps the slot's own foot count and flip.
    if (step != 0) keys[m_Slot] = MachineKey{m_Types[index], keys[m_Slot].Tag, -1, false};
    ShaftSetupArranger candidate;
    candidate.UpdateMachineImages(keys, row.IsMirrored());

    float const angle = place * 2 * std::numbers::pi_v<float> / m_Types.size();
    SceneObject model = candidate[m_Slot].Model;
    model.Name = QStringLiteral("Wheel%1").arg(index);
    // At place 0 the shift is zero, so the chosen model comes to rest exactly in the row.
    model.Place = model.Place.Moved(Radius * QVector3D(0, std::sin(angle), row.Front() * (std::cos(angle) - 1)));
    model.Haze = 0.7f * std::min(std::abs(place), 1.0f);
    model.HasShadow = false;
    models << model;
  }
  return models;
}

}  // namespace Kavrel::Orvo::Shaft

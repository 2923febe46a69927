#pragma once

#include <optional>

namespace Kavrel::Orvo::Shaft {

// The coupling of a train at which both detectors are, as far as the program knows. Nothing measures it, but nobody
// carries them to another one without losing a beam.
class DetectorLocation {
 public:
  // They measure there, or the user has confirmed it, perhaps by routine.
  void SetMounted(int coupling) {
    if (!m_StillAt) m_StillAt = coupling;
    m_Coupling = coupling;
    m_AreMounted = true;
  }
  void SetMeasuring(int coupling) { m_StillAt = coupling; }
  // A page asks for them there, or the job goes on there.
  void SetExpected(int coupling) {
    m_AreMounted = AreMountedAt(coupling);
    m_Coupling = coupling;
  }
  void SetUnknown() { m_Coupling.reset(); }
  // Or a unit is off.
  void OnBeamLost() { m_StillAt.reset(); }

  bool AreMountedAt(int coupling) const { return m_AreMounted && m_Coupling == coupling; }
  bool AreExpectedAt(int coupling) const { return m_Coupling == coupling; }
  // Whatever a page has asked for since they were mounted there.
  bool AreStillAt(int coupling) const { return m_StillAt == coupling; }
  bool AreProbablyAt(int coupling) const { return m_StillAt ? AreStillAt(coupling) : AreExpectedAt(coupling); }

 private:
  std::optional<int> m_Coupling, m_StillAt;
  bool m_AreMounted = false;
};

}  // namespace Kavrel::Orvo::Shaft

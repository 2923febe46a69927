#pragma once

#include <optional>

namespace Kavrel::Orvo::Shaft {

// The coupling of a train at which both detectors are, as far as the program knows. Nothing measures it.
class DetectorLocation {
 public:
  // They measured there, or the user has confirmed it.
  void SetMounted(int coupling) {
    m_Coupling = m_StillAt = coupling;
    m_AreMounted = true;
  }
  // A page asks for them there, or the job goes on there.
  void SetExpected(int coupling) {
    m_AreMounted = AreMountedAt(coupling);
    m_Coupling = coupling;
  }
  void SetUnknown() { m_Coupling.reset(); }
  // Or a unit is off: nobody takes a unit off without that.
  void OnBeamLost() { m_StillAt.reset(); }

  bool AreMountedAt(int coupling) const { return m_AreMounted && m_Coupling == coupling; }
  bool AreExpectedAt(int coupling) const { return m_Coupling == coupling; }
  // Whatever a page has asked for since they were mounted there.
  bool AreStillAt(int coupling) const { return m_StillAt == coupling; }

 private:
  std::optional<int> m_Coupling, m_StillAt;
  bool m_AreMounted = false;
};

}  // namespace Kavrel::Orvo::Shaft

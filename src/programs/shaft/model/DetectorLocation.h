#pragma once

#include <optional>

namespace Kavrel::Orvo::Shaft {

// The coupling of a train at which both detectors are, as far as the program knows. Nothing measures it.
class DetectorLocation {
 public:
  // They measured there, or the user has confirmed it.
  void SetMounted(int coupling) {
    m_Coupling = coupling;
    m_AreMounted = true;
  }
  // A page asks for them there, or the job goes on there.
  void SetExpected(int coupling) {
    m_AreMounted = AreMountedAt(coupling);
    m_Coupling = coupling;
  }
  void SetUnknown() { m_Coupling.reset(); }

  bool AreMountedAt(int coupling) const { return m_AreMounted && m_Coupling == coupling; }
  bool AreExpectedAt(int coupling) const { return m_Coupling == coupling; }

 private:
  std::optional<int> m_Coupling;
  bool m_AreMounted = false;
};

}  // namespace Kavrel::Orvo::Shaft

/*
 * Picks the PSD readings from the test settings, or gives NoValue when the laser misses.
 */
#include "devices/demo/TestDetectors.h"

namespace Kavrel::Orvo {

double TestOrvoHol::PSDX(int) {
  if (!MeasuresX() || !m_Settings.Hit || !SeesLaser()) return NoValue;
  return IsM() ? m_Settings.MPsdX : m_Settings.SPsdX;
}

double TestOrvoHol::PSDY(int) {
  if (!m_Settings.Hit || !SeesLaser()) return NoValue;
  return IsM() ? m_Settings.MPsdY : m_Settings.SPsdY;
}

double TestOrvoKat::PSDY(int psd) {
  // An index other than 0 or 1 gives the third PSD.
  return psd == 0 ? m_Settings.PSD0Y : psd == 1 ? m_Settings.PSD1Y : m_Settings.PSD2Y;
}

}  // namespace Kavrel::Orvo

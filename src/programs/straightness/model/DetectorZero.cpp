#include "programs/straightness/model/DetectorZero.h"

#include "devices/services/functions/Psd.h"
#include "persistence/session/SessionManager.h"

namespace Kavrel::Orvo::Straightness {

// Earlier versions kept one zero in the settings: that of the latest measurement with one.
struct StoredZero {
  QString MeasurementId;
  std::int32_t SerialNumber = 0;
  double X = 0, Y = 0;
};

void DescribeXml(XmlTable<StoredZero>& xml) {
  xml.Element("MeasurementId", &StoredZero::MeasurementId);
  xml.Element("SerialNumber", &StoredZero::SerialNumber);
  xml.Element("X", &StoredZero::X);
  xml.Element("Y", &StoredZero::Y);
}

QPointF DetectorZero::FindZero(std::int32_t serialNumber) const {
  if (auto const zero = m_DataModel.Zero(serialNumber)) return *zero;
  StoredZero const zero = m_Config.LoadConfig<StoredZero>("straightness.detectorzero");
  bool const isOurs = zero.MeasurementId == m_DataModel.MeasurementId() && zero.SerialNumber == serialNumber;
  return isOurs ? QPointF(zero.X, zero.Y) : QPointF();
}

void DetectorZero::Follow(IDevice const* detector) {
  m_Changed.Reset();
  auto* const psd = detector ? detector->Function<Psd>() : nullptr;
  if (!psd) return;
  auto const store = [this, psd, serialNumber = detector->SerialNumber()] {
    m_DataModel.SetZero(serialNumber, {psd->X.ZeroOffset(), psd->Y.ZeroOffset()});
  };
  QPointF const zero = FindZero(detector->SerialNumber());
  psd->SetOffsets(zero.x(), zero.y());
  store();
  m_Changed = psd->ControlUpdated.Subscribe([store](Function&, auto const&) { store(); });
}

}  // namespace Kavrel::Orvo::Straightness

#include "programs/straightness/model/DetectorZero.h"

#include "configuration/ConfigManager.h"
#include "devices/services/devices/IDevice.h"
#include "devices/services/functions/Psd.h"

namespace Kavrel::Orvo::Straightness::DetectorZero {

struct StoredZero {
  QString MeasurementId;
  std::int32_t SerialNumber = 0;
  double X = 0, Y = 0;
  bool operator==(StoredZero const&) const = default;
};

void DescribeXml(XmlTable<StoredZero>& xml) {
  xml.Element("MeasurementId", &StoredZero::MeasurementId);
  xml.Element("SerialNumber", &StoredZero::SerialNumber);
  xml.Element("X", &StoredZero::X);
  xml.Element("Y", &StoredZero::Y);
}

constexpr char const* StorageId = "straightness.detectorzero";

void Keep(ConfigManager& config, QString const& measurementId, IDevice const& detector) {
  Psd const& psd = *detector.Function<Psd>();
  StoredZero const zero{measurementId, detector.SerialNumber(), psd.X.ZeroOffset(), psd.Y.ZeroOffset()};
  StoredZero const stored = config.LoadConfig<StoredZero>(StorageId);
  // Without a zero, that of another measurement stays stored.
  bool const isWorthKeeping = zero.X != 0 || zero.Y != 0 || stored.MeasurementId == measurementId;
  if (isWorthKeeping && zero != stored) config.SaveConfig(StorageId, zero);
}

void Restore(ConfigManager& config, QString const& measurementId, IDevice const& detector) {
  StoredZero const zero = config.LoadConfig<StoredZero>(StorageId);
  auto* const psd = detector.Function<Psd>();
  if (psd && zero.MeasurementId == measurementId && zero.SerialNumber == detector.SerialNumber())
    psd->SetOffsets(zero.X, zero.Y);
}

}  // namespace Kavrel::Orvo::Straightness::DetectorZero

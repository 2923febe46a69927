#pragma once

#include <optional>
#include <vector>

#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/bus/messages/PropertyMap.h"

namespace Kavrel::Orvo {

enum class BluetoothType : std::int32_t { None = 0, Classic = 1, LE = 2 };

struct PsdSize {  // mm
  double Width;
  double Height;
};

// The additional facts of a device that reads a laser with a PSD.
struct PsdMeta {
  LaserType PsdType;     // the laser that it reads
  double FixtureOffset;  // mm from the fixture to the PSD
  PsdSize Size;
  double WarningThreshold;  // width of the border in which programs warn, as a fraction of half the size
  bool ExCertified;

  // Whether a laser that hits the PSD there, in mm from its centre, is in that border.
  bool IsNearBorder(double x, double y) const;
};

// The fixed facts of one type of device.
struct DetectorMeta {
  DetectorTypes Type;
  QString Name;
  Orvo::UnitType UnitType;
  BluetoothType BT;
  ProtocolHint Protocol;
  std::optional<PsdMeta> Psd{};
  bool DisableGlobalFilter = false;
};

namespace DetectorDatabase {

std::vector<DetectorMeta> const& DetectorMetaInfo();

// Null for a code that the catalogue doesn't know.
DetectorMeta const* Find(DetectorTypes type);

// Adds the facts of the type to a device's properties. Does nothing for an unknown code.
void FillResource(PropertyCollection& properties, DetectorTypes type);

// The catalogue name of a device with a PSD; empty for any other.
std::optional<QString> TryGetUnitName(DetectorTypes type);

// The rank of a measuring system's model. Programs use 0 for "nothing measured".
inline constexpr int OrvoBaxTier = 10;
inline constexpr int OrvoCuvTier = 20;
inline constexpr int OrvoGarTier = 30;
inline constexpr int OrvoFexTier = 40;
inline constexpr int OrvoHolTier = 50;

// -1 for a device without a rank.
int Tier(DetectorTypes type);

}  // namespace DetectorDatabase
}  // namespace Kavrel::Orvo

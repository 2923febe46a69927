#pragma once

#include <optional>
#include <vector>

#include "devices/bus/messages/PropertyMap.h"

namespace Kavrel::Orvo {

// Only users of single types include DetectorTypes.h, so that a new one compiles little.
enum class DetectorTypes : std::int32_t;
class FeatureService;
enum class Feature;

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

namespace DetectorDatabase {

// The rank of a measuring system's model. Programs use 0 for "nothing measured".
inline constexpr int NoTier = -1;
inline constexpr int OrvoBaxTier = 10;
inline constexpr int OrvoCuvTier = 20;
inline constexpr int OrvoGarTier = 30;
inline constexpr int OrvoFexTier = 40;
inline constexpr int OrvoHolTier = 50;

}  // namespace DetectorDatabase

// What a device can be chosen for.
enum DeviceUse : std::uint32_t {
  NoUse = 0,
  ForHorizontal = 1 << 0,
  ForVertical = 1 << 1,
  ForCardan = 1 << 2,
  ForTrain = 1 << 3,
  ForLongTrain = 1 << 4,  // of more than three machines
  ForSoftfoot = 1 << 5,
  ForTrend = 1 << 6,
  ForTwist = 1 << 7,
  ForFlatness = 1 << 8,
  ForStraightness = 1 << 9,
  ForStraightnessTrials = 1 << 10,  // in developer mode
  ForValues = 1 << 11,
  ForIndexing = 1 << 12,
  ForBelt = 1 << 13,
  ForVibration = 1 << 14,
  ForDeviceSettings = 1 << 15,
  ForServiceWizard = 1 << 16,
  ForServiceBench = 1 << 17,
  ForFirmware = 1 << 18,  // its firmware can be updated
};
constexpr DeviceUse operator|(DeviceUse a, DeviceUse b) {
  return static_cast<DeviceUse>(static_cast<std::uint32_t>(a) | static_cast<std::uint32_t>(b));
}

// The fixed facts of one type of device. The compiler asks for each one without a default.
struct DetectorMeta {
  DetectorTypes Type;
  QString Name;
  Orvo::UnitType UnitType;
  BluetoothType BT;
  ProtocolHint Protocol;
  // The name that it is sold by is the text "Device_Model_" and this. Empty for older devices, which have no such name.
  QString Product;
  char const* Icon;
  int Tier;
  DeviceUse Uses;
  std::optional<PsdMeta> Psd{};
  bool DisableGlobalFilter = false;
  std::optional<Orvo::Feature> Feature{};  // programs accept it only while this is switched on
};

namespace DetectorDatabase {

std::vector<DetectorMeta> const& DetectorMetaInfo();

// Null for a code that the catalogue doesn't know.
DetectorMeta const* Find(DetectorTypes type);

// Adds the facts of the type to a device's properties. Does nothing for an unknown code.
void FillResource(PropertyCollection& properties, DetectorTypes type);

// The catalogue name of a device with a PSD; empty for any other.
std::optional<QString> TryGetUnitName(DetectorTypes type);

// NoTier for a device without a rank.
int Tier(DetectorTypes type);

// The types that can be chosen for at least one of the uses: all, or those of some kinds, such as UnitType::M. With
// `features`, leaves out those whose feature is switched off.
std::vector<DetectorTypes> TypesFor(DeviceUse uses, std::vector<UnitType> const& kinds = {},
                                    FeatureService const* features = nullptr);

}  // namespace DetectorDatabase
}  // namespace Kavrel::Orvo

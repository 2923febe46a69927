#include "devices/bus/catalogue/DetectorDatabase.h"

#include <cmath>

#include "configuration/FeatureService.h"
#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/bus/messages/PropertyNames.h"

namespace Kavrel::Orvo {

bool PsdMeta::IsNearBorder(double x, double y) const {
  auto const isNear = [this](double position, double size) {
    double const half = std::abs(size / 2);
    return std::abs(position) > half - half * WarningThreshold;
  };
  return isNear(y, Size.Height) || (PsdType == LaserType::PointDualAxis && isNear(x, Size.Width));
}

namespace DetectorDatabase {

using namespace Qt::StringLiterals;

std::vector<DetectorMeta> const& DetectorMetaInfo() {
  using T = DetectorTypes;
  using U = UnitType;
  using B = BluetoothType;
  using P = ProtocolHint;
  PsdMeta const lineOf28{LaserType::Line, 22, {4, 28}, 0.3, false};
  PsdMeta const lineOf18{LaserType::Line, 22, {4, 18}, 0.3, false};
  PsdMeta const pointEx{LaserType::PointSingleAxis, 28.3, {20, 20}, 0.3, true};
  PsdMeta const point{LaserType::PointSingleAxis, 23, {20, 20}, 0.3, false};
  PsdMeta const dualPoint{LaserType::PointDualAxis, 23, {20, 20}, 0.3, false};
  PsdMeta const belt{LaserType::Line, 0, {5, 13}, 0, false};
  PsdMeta const bareDualPoint{LaserType::PointDualAxis, 0, {20, 20}, 0.3, false};
  DeviceUse const shafts = ForCardan | ForTrain | ForHorizontal | ForVertical | ForSoftfoot;
  DeviceUse const always = ForValues | ForFirmware;
  DeviceUse const service = ForDeviceSettings | ForServiceWizard | ForServiceBench;
  DeviceUse const cuv = ForHorizontal | ForVertical | ForSoftfoot | always | service;
  DeviceUse const gar = shafts | ForLongTrain | ForTwist | always | service;
  DeviceUse const fex = shafts | ForTwist | always | service;
  DeviceUse const hol = shafts | ForLongTrain | ForTwist | ForTrend | ForStraightness | always | service;
  DeviceUse const laser = ForStraightness | ForValues | ForIndexing | ForServiceBench;
  DeviceUse const single = ForFlatness | ForStraightness | always | ForServiceBench;
  char const* const cuvIcon = "Icon.Device.OrvoCuv";
  char const* const garIcon = "Icon.Device.OrvoGar";
  char const* const fexIcon = "Icon.Device.OrvoFex";
  char const* const holIcon = "Icon.Device.OrvoHol";
  char const* const laserIcon = "Icon.Device.OrvoKem";
  char const* const none = "Icon.Placeholder";
  static std::vector<DetectorMeta> const catalogue = {
      {T::OrvoCuv_LM_M_28, u"OrvoCuvM"_s, U::M, B::LE, P::TarnVexa, u"OrvoCuv-M"_s, cuvIcon, OrvoCuvTier, cuv,
       lineOf28},
      {T::OrvoCuv_LM_S_28, u"OrvoCuvS"_s, U::S, B::LE, P::TarnVexa, u"OrvoCuv-S"_s, cuvIcon, OrvoCuvTier, cuv,
       lineOf28},
      {T::OrvoBax_LM_M_18, u"OrvoBaxM"_s, U::M, B::LE, P::TarnVexa, u"OrvoBax-M"_s, cuvIcon, OrvoBaxTier,
       ForHorizontal | ForSoftfoot | always, lineOf18},
      {T::OrvoBax_LM_S_18, u"OrvoBaxS"_s, U::S, B::LE, P::TarnVexa, u"OrvoBax-S"_s, cuvIcon, OrvoBaxTier,
       ForHorizontal | ForSoftfoot | always, lineOf18},
      {T::OrvoGar_M, u"OrvoGarM"_s, U::M, B::LE, P::TarnVexa, u"OrvoGar-M"_s, garIcon, OrvoGarTier,
       gar | ForStraightnessTrials, pointEx},
      {T::OrvoGar_S, u"OrvoGarS"_s, U::S, B::LE, P::TarnVexa, u"OrvoGar-S"_s, garIcon, OrvoGarTier,
       gar | ForStraightnessTrials, pointEx},
      {T::OrvoFex_M, u"OrvoFexM"_s, U::M, B::LE, P::TarnVexa, u"OrvoFex-M"_s, fexIcon, OrvoFexTier,
       fex | ForStraightnessTrials, point},
      {T::OrvoFex_S, u"OrvoFexS"_s, U::S, B::LE, P::TarnVexa, u"OrvoFex-S"_s, fexIcon, OrvoFexTier,
       fex | ForStraightness, point},
      {T::OrvoHol_M, u"OrvoHolM"_s, U::M, B::LE, P::TarnVexa, u"OrvoHol-M"_s, holIcon, OrvoHolTier,
       hol | ForFlatness | ForIndexing, dualPoint},
      {T::OrvoHol_S, u"OrvoHolS"_s, U::S, B::LE, P::TarnVexa, u"OrvoHol-S"_s, holIcon, OrvoHolTier, hol, dualPoint},
      {T::Corinne_M, u"CorinneM"_s, U::M, B::LE, P::TarnVexa, {}, none, NoTier, NoUse, dualPoint},
      {T::Corinne_S, u"CorinneS"_s, U::S, B::LE, P::TarnVexa, {}, none, NoTier, NoUse, dualPoint},
      {T::VexaUlm_Level, u"VexaUlm"_s, U::Level, B::None, P::Vexa, {}, none, NoTier, NoUse},
      {T::OrvoNuv, u"OrvoNuv"_s, U::Level, B::LE, P::Dudoror, u"OrvoNuv"_s, "Icon.Device.OrvoNuv", NoTier,
       always | service},
      {T::VexaPolUnit20x20, u"VexaPol"_s, U::D, B::None, P::Vexa, {}, none, NoTier, NoUse, dualPoint},
      {T::VexaNokUnit20x4, u"VexaNok"_s, U::D, B::None, P::Vexa, {}, none, NoTier, NoUse, point},
      {T::SUnit20x20, u"S (Vey)"_s, U::S, B::None, P::Vexa, {}, none, NoTier, NoUse, dualPoint},
      {T::MUnit20x20, u"M (Vey)"_s, U::M, B::None, P::Vexa, {}, none, NoTier, NoUse, dualPoint},
      {T::SQor20x20PSD, u"SQor"_s, U::S, B::None, P::Vexa, {}, none, NoTier, NoUse, dualPoint},
      {T::MQor20x20PSD, u"MQor"_s, U::M, B::None, P::Vexa, {}, none, NoTier, NoUse, dualPoint},
      {T::PulvoUnit, u"Pulvo"_s, U::Pulvo, B::None, P::Vexa, {}, none, NoTier, NoUse, belt},
      {T::PulvoBTUnit, u"Pulvo(BT)"_s, U::Pulvo, B::Classic, P::Vexa, {}, none, NoTier, NoUse, belt},
      {T::Orvo_Pulvo, u"Pulvo(Orvo)"_s, U::Pulvo, B::LE, P::TarnVexa, u"OrvoKat"_s, "Icon.Pulvo.Detector", NoTier,
       ForBelt, belt},
      {T::OrvoMek, u"OrvoMek"_s, U::Vib, B::LE, P::Probe, u"OrvoMek"_s, "Icon.Vibrometer.Detector", NoTier,
       ForVibration | ForServiceWizard},
      {T::OrvoKem, u"OrvoKem"_s, U::Laser, B::LE, P::Dudoror, u"OrvoKem"_s, laserIcon, NoTier, laser, {}, true},
      {T::OrvoLim, u"OrvoLim"_s, U::Laser, B::LE, P::Dudoror, u"OrvoLim"_s, laserIcon, NoTier, laser, {}, true},
      {T::OrvoNim, u"OrvoNim"_s, U::D, B::LE, P::TarnVexa, u"OrvoNim"_s, "Icon.Device.OrvoNim", OrvoHolTier, single,
       bareDualPoint},
      {T::OrvoTel, u"OrvoTel"_s, U::D, B::LE, P::TarnVexa, u"OrvoTel"_s, none, OrvoHolTier, single, bareDualPoint,
       false, Feature::OrvoTel},
  };
  return catalogue;
}

DetectorMeta const* Find(DetectorTypes type) {
  auto const found = std::ranges::find(DetectorMetaInfo(), type, &DetectorMeta::Type);
  return found != DetectorMetaInfo().end() ? &*found : nullptr;
}

void FillResource(PropertyCollection& properties, DetectorTypes type) {
  auto const* meta = Find(type);
  if (!meta) return;
  properties.Set(Property::UnitName, meta->Name);
  properties.Set(Property::Type, meta->UnitType);
  properties.Set(u"p.global.bluetooth"_s, EnumName(meta->BT));
  properties.Set(Property::Protocol, meta->Protocol);
  properties.Set(Property::GlobalFilter, meta->DisableGlobalFilter);
  if (auto const& psd = meta->Psd) {
    properties.Set(Property::LaserType, psd->PsdType);
    properties.Set(Property::PsdFixtureOffset, psd->FixtureOffset);
    properties.Set(Property::Psd0Size + u".width"_s, psd->Size.Width);
    properties.Set(Property::Psd0Size + u".height"_s, psd->Size.Height);
    properties.Set(Property::WarningThreshold, psd->WarningThreshold);
    properties.Set(Property::ExCertified, psd->ExCertified);
  } else if (meta->UnitType == UnitType::Laser) {
    properties.Set(Property::LaserType, LaserType::Unknown);
  }
  properties.Set(Property::EMTY, static_cast<std::int32_t>(type));
}

std::optional<QString> TryGetUnitName(DetectorTypes type) {
  auto const* meta = Find(type);
  return meta && meta->Psd ? std::optional(meta->Name) : std::nullopt;
}

int Tier(DetectorTypes type) {
  auto const* const meta = Find(type);
  return meta ? meta->Tier : NoTier;
}

std::vector<DetectorTypes> TypesFor(DeviceUse uses, std::vector<UnitType> const& kinds,
                                    FeatureService const* features) {
  std::vector<DetectorTypes> types;
  for (DetectorMeta const& meta : DetectorMetaInfo()) {
    if ((meta.Uses & uses) == 0 || (!kinds.empty() && std::ranges::count(kinds, meta.UnitType) == 0)) continue;
    if (features && meta.Feature && !features->IsFeatureEnabled(*meta.Feature)) continue;
    types.push_back(meta.Type);
  }
  return types;
}

}  // namespace DetectorDatabase
}  // namespace Kavrel::Orvo

#include "devices/bus/catalogue/DetectorDatabase.h"

#include <cmath>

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
  static std::vector<DetectorMeta> const catalogue = {
      {T::OrvoCuv_LM_M_28, u"OrvoCuvM"_s, U::M, B::LE, P::TarnVexa, lineOf28},
      {T::OrvoCuv_LM_S_28, u"OrvoCuvS"_s, U::S, B::LE, P::TarnVexa, lineOf28},
      {T::OrvoBax_LM_M_18, u"OrvoBaxM"_s, U::M, B::LE, P::TarnVexa, lineOf18},
      {T::OrvoBax_LM_S_18, u"OrvoBaxS"_s, U::S, B::LE, P::TarnVexa, lineOf18},
      {T::OrvoGar_M, u"OrvoGarM"_s, U::M, B::LE, P::TarnVexa, pointEx},
      {T::OrvoGar_S, u"OrvoGarS"_s, U::S, B::LE, P::TarnVexa, pointEx},
      {T::OrvoFex_M, u"OrvoFexM"_s, U::M, B::LE, P::TarnVexa, point},
      {T::OrvoFex_S, u"OrvoFexS"_s, U::S, B::LE, P::TarnVexa, point},
      {T::OrvoHol_M, u"OrvoHolM"_s, U::M, B::LE, P::TarnVexa, dualPoint},
      {T::OrvoHol_S, u"OrvoHolS"_s, U::S, B::LE, P::TarnVexa, dualPoint},
      {T::Corinne_M, u"CorinneM"_s, U::M, B::LE, P::TarnVexa, dualPoint},
      {T::Corinne_S, u"CorinneS"_s, U::S, B::LE, P::TarnVexa, dualPoint},
      {T::VexaUlm_Level, u"VexaUlm"_s, U::Level, B::None, P::Vexa},
      {T::OrvoNuv, u"OrvoNuv"_s, U::Level, B::LE, P::Dudoror},
      {T::VexaPolUnit20x20, u"VexaPol"_s, U::D, B::None, P::Vexa, dualPoint},
      {T::VexaNokUnit20x4, u"VexaNok"_s, U::D, B::None, P::Vexa, point},
      {T::SUnit20x20, u"S (Vey)"_s, U::S, B::None, P::Vexa, dualPoint},
      {T::MUnit20x20, u"M (Vey)"_s, U::M, B::None, P::Vexa, dualPoint},
      {T::SQor20x20PSD, u"SQor"_s, U::S, B::None, P::Vexa, dualPoint},
      {T::MQor20x20PSD, u"MQor"_s, U::M, B::None, P::Vexa, dualPoint},
      {T::PulvoUnit, u"Pulvo"_s, U::Pulvo, B::None, P::Vexa, belt},
      {T::PulvoBTUnit, u"Pulvo(BT)"_s, U::Pulvo, B::Classic, P::Vexa, belt},
      {T::Orvo_Pulvo, u"Pulvo(Orvo)"_s, U::Pulvo, B::LE, P::TarnVexa, belt},
      {T::OrvoMek, u"OrvoMek"_s, U::Vib, B::LE, P::Probe},
      {T::OrvoKem, u"OrvoKem"_s, U::Laser, B::LE, P::Dudoror, {}, true},
      {T::OrvoLim, u"OrvoLim"_s, U::Laser, B::LE, P::Dudoror, {}, true},
      {T::OrvoNim, u"OrvoNim"_s, U::D, B::LE, P::TarnVexa, bareDualPoint},
      {T::OrvoTel, u"OrvoTel"_s, U::D, B::LE, P::TarnVexa, bareDualPoint},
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
  switch (type) {
    case DetectorTypes::OrvoBax_LM_M_18:
    case DetectorTypes::OrvoBax_LM_S_18:
      return OrvoBaxTier;
    case DetectorTypes::OrvoCuv_LM_M_28:
    case DetectorTypes::OrvoCuv_LM_S_28:
      return OrvoCuvTier;
    case DetectorTypes::OrvoGar_M:
    case DetectorTypes::OrvoGar_S:
      return OrvoGarTier;
    case DetectorTypes::OrvoFex_M:
    case DetectorTypes::OrvoFex_S:
      return OrvoFexTier;
    case DetectorTypes::OrvoHol_M:
    case DetectorTypes::OrvoHol_S:
    case DetectorTypes::OrvoNim:
    case DetectorTypes::OrvoTel:
      return OrvoHolTier;
    default:
      return -1;
  }
}

}  // namespace DetectorDatabase
}  // namespace Kavrel::Orvo

#include "devices/services/devices/DeviceMarketInfo.h"

#include "devices/bus/catalogue/DetectorDatabase.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {
namespace {

struct Product {
  DetectorTypes Type;
  QStringView Model;
};

constexpr Product ProductName[] = {
    {DetectorTypes::OrvoBax_LM_M_18, u"OrvoBax-M"}, {DetectorTypes::OrvoBax_LM_S_18, u"OrvoBax-S"},
    {DetectorTypes::OrvoCuv_LM_M_28, u"OrvoCuv-M"}, {DetectorTypes::OrvoCuv_LM_S_28, u"OrvoCuv-S"},
    {DetectorTypes::OrvoGar_M, u"OrvoGar-M"},       {DetectorTypes::OrvoGar_S, u"OrvoGar-S"},
    {DetectorTypes::OrvoFex_M, u"OrvoFex-M"},       {DetectorTypes::OrvoFex_S, u"OrvoFex-S"},
    {DetectorTypes::OrvoHol_M, u"OrvoHol-M"},       {DetectorTypes::OrvoHol_S, u"OrvoHol-S"},
    {DetectorTypes::Orvo_Pulvo, u"OrvoKat"},        {DetectorTypes::OrvoMek, u"OrvoMek"},
    {DetectorTypes::VibrometerUnit, u"OrvoMek"},    {DetectorTypes::OrvoNuv, u"OrvoNuv"},
    {DetectorTypes::OrvoKem, u"OrvoKem"},           {DetectorTypes::OrvoLim, u"OrvoLim"},
    {DetectorTypes::OrvoNim, u"OrvoNim"},           {DetectorTypes::OrvoTel, u"OrvoTel"},
};

}  // namespace

QString DeviceMarketInfo::GetDeviceProductName(DetectorTypes type, bool isDemo, bool isTest, Lexicon const& lexicon) {
  auto const* const product = std::ranges::find(ProductName, type, &Product::Type);
  if (product != std::end(ProductName)) {
    QStringView const infix = isDemo ? u"Demo_" : isTest ? u"Test_" : u"";
    return lexicon[Format(u"Device_Model_{0}{1}", infix, product->Model)];
  }
  // Older devices have no product name of their own.
  if (auto const* const meta = DetectorDatabase::Find(type)) return meta->Name;
  Log::Error("DeviceMarketInfo", u"No product name for {0}", EnumName(type));
  return Format(u"UNKNOWN NAME: {0}", EnumName(type));
}

QString DeviceMarketInfo::GetDeviceProductName(DetectorInfo const& deviceInfo, Lexicon const& lexicon) {
  if (deviceInfo.Type() == UnitType::NoDevice) return {};
  return GetDeviceProductName(static_cast<DetectorTypes>(deviceInfo.EMTY), deviceInfo.IsDemo(), deviceInfo.IsTest(),
                              lexicon);
}

QString DeviceMarketInfo::GetDeviceProductName(IDevice const& device, Lexicon const& lexicon) {
  if (device.Type() == UnitType::NoDevice) return {};
  return GetDeviceProductName(device.DeviceModel(), device.IsDemo(), device.IsTest(), lexicon);
}

}  // namespace Kavrel::Orvo

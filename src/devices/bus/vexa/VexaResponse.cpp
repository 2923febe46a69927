#include "devices/bus/vexa/VexaResponse.h"

#include <algorithm>
#include <cmath>

#include "devices/bus/catalogue/DetectorDatabase.h"
#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/bus/messages/PropertyNames.h"

namespace Kavrel::Orvo::Vexa {
namespace {

using namespace Qt::StringLiterals;

// Reads a payload into properties.
class Decoder {
 public:
  Decoder(SRecord const& record, PropertyCollection& properties)
      : m_Record(record), m_Reader(record.Data), m_Properties(properties) {}

  bool AtEnd() const { return m_Reader.AtEnd(); }
  std::uint8_t Byte() { return Read<std::uint8_t>(); }
  std::int16_t Short() {
    auto const low = Byte();
    return static_cast<std::int16_t>(low | Byte() << 8);
  }
  std::int32_t Int() { return Read<std::int32_t>(); }
  double Float() {
    if (m_Reader.Remaining() < qsizetype(sizeof(float))) return NoValue;
    double const value = m_Reader.Read<float>();
    return std::abs(value) < 1'000'000 ? value : NoValue;
  }
  // The lowest bits of the mask's second byte hold the device type; six means that it follows the mask.
  std::pair<HWMask, std::optional<int>> MaskAndDeviceType() {
    auto const mask = HWMask::Take(m_Reader);
    if (!(mask.Byte(0) & 0x80)) return {mask, std::nullopt};
    int const marker = mask.Byte(1) & 7;
    return {mask, marker == 6 ? Byte() : 256 + marker};
  }

  void AddBytes(std::initializer_list<QString> names) {
    for (auto const& name : names) Add(name, Byte());
  }
  void AddShorts(std::initializer_list<QString> names) {
    for (auto const& name : names) Add(name, Short());
  }
  void AddInts(std::initializer_list<QString> names) {
    for (auto const& name : names) Add(name, Int());
  }

  void Inf();
  void Rvf();
  void Chc();
  void Swdl();
  void Rwsv();
  void Rtdd();
  void Rwem();
  void Rwci();

 private:
  template <class T>
  T Read() {
    return m_Reader.Remaining() >= qsizetype(sizeof(T)) ? m_Reader.Read<T>() : T{0};
  }
  void Add(QString const& name, std::int32_t value) { m_Properties.Set(name, value); }
  QString CheckSum();

  SRecord const& m_Record;
  ByteReader m_Reader;
  PropertyCollection& m_Properties;
};

void Decoder::Inf() {
  auto const [mask, type] = MaskAndDeviceType();
  if (type) DetectorDatabase::FillResource(m_Properties, static_cast<DetectorTypes>(*type));
  m_Properties.Set(u"p.diagnostics.available"_s, mask[HWBit::RPMV]);

  double const version = Short() / 100.0;
  m_Properties.Set(Property::DetectorVersion, version);
  m_Properties.Set(u"NetInfo"_s, Byte());
  double const voltage = Short() / 1000.0;
  double const current = Short() / 1000.0;
  auto const time = Short();
  auto const temperature = Short();
  using enum DetectorTypes;
  constexpr DetectorTypes fineTypes[] = {OrvoCuv_LM_M_28, OrvoCuv_LM_S_28, OrvoBax_LM_M_18, OrvoBax_LM_S_18};
  bool const isFine = type && std::ranges::count(fineTypes, static_cast<DetectorTypes>(*type)) > 0 && version < 1.4;
  double percentage = Byte();
  if (percentage > 100) percentage = std::clamp((voltage - 3.1) / (4.2 - 3.1) * 100, 0.0, 100.0);

  m_Properties.Set(Property::BatteryVoltage, voltage);
  m_Properties.Set(Property::BatteryPercentage, percentage);
  m_Properties.Set(u"time"_s, time);
  m_Properties.Set(Property::Temperature,
                   isFine ? static_cast<std::uint16_t>(temperature) / 1000.0 : temperature / 10.0);
  m_Properties.Set(Property::BatteryCurrent, current);
  m_Properties.Set(Property::IsCharging, current > 0);
}

void Decoder::Rvf() {
  // Devices send the value named ZX at the position of INZY, and the other way round.
  static std::pair<HWBit, QString> const values[] = {
      {HWBit::PS0Y, Property::Psd0Y}, {HWBit::PS0X, Property::Psd0X}, {HWBit::INXY, Property::IncXY},
      {HWBit::INZY, Property::IncZX}, {HWBit::INZX, Property::IncZY}, {HWBit::PS3X, Property::Psd3X},
      {HWBit::PS3Y, Property::Psd3Y}, {HWBit::PS2X, Property::Psd2X}, {HWBit::PS2Y, Property::Psd2Y},
      {HWBit::PS1X, Property::Psd1X}, {HWBit::PS1Y, Property::Psd1Y},
  };
  auto const mask = MaskAndDeviceType().first;
  for (auto const& [channel, name] : values) {
    if (mask[channel]) m_Properties.Set(name, Float());
  }
}

void Decoder::Chc() {
  MaskAndDeviceType();
  AddShorts({u"p.adapter.voltage"_s, u"p.battery.voltage"_s, u"p.battery.current"_s});
  AddInts({u"p.battery.abscapacity"_s});
  AddBytes({u"p.battery.relcapacity"_s, u"p.charger.status"_s});
}

void Decoder::Swdl() {
  Byte();  // index
  constexpr std::uint8_t Boot = 0xAA;
  auto const state = Byte();
  Add(state == Boot ? u"p.swdla.boot"_s : u"p.swdla.state"_s, state);
}

void Decoder::Rwsv() {
  auto const mask = MaskAndDeviceType().first;
  if (mask[HWBit::PS0Y]) m_Properties.Set(Property::Psd0Y_Scale, Float());
  if (mask[HWBit::PS0X]) m_Properties.Set(Property::Psd0X_Scale, Float());
}

void Decoder::Rtdd() {
  AddBytes({u"p.diagnostics.dataset"_s});
  m_Properties.Set(Property::DiagnosticData, QString::fromLatin1(m_Reader.Take(m_Reader.Remaining())));
}

void Decoder::Rwem() {
  constexpr std::int32_t MaxData = 128;
  switch (Byte()) {
    case 0:
      AddBytes({u"p.em.state"_s});
      return AddShorts({u"p.em.id"_s, u"p.em.size"_s, u"p.em.pagesize"_s, u"p.em.sectorsize"_s});
    case 1:
      return AddBytes({u"p.em.prepare"_s});
    case 2:
      Int();
      return AddBytes({u"p.em.erase"_s});
    case 3: {
      auto const count = Int();
      QByteArray data;
      if (count <= MaxData) {
        for (int i = 0; i < count; ++i) data.append(static_cast<char>(Byte()));
      }
      return m_Properties.Set(u"p.em.data"_s, QString::fromLatin1(data.toHex().toUpper()));
    }
    case 4:
      Int();
      return AddBytes({u"p.em.data"_s});
    case 5:
      return m_Properties.Set(u"p.em.checksum"_s, CheckSum());
  }
}

QString Decoder::CheckSum() {
  int const form = Byte();
  if (!(m_Record.Address & C1C2::INCO) || form == 1) return u"%1, %2"_s.arg(form).arg(Byte());
  return form == 2 ? u"%1, %2"_s.arg(form).arg(Int()) : u"%1,0"_s.arg(form);
}

void Decoder::Rwci() {
  if (Byte() != 0) {
    AddInts({u"p.ci.group"_s, u"p.ci.number"_s, u"p.ci.majorversion"_s, u"p.ci.minorversion"_s, u"p.ci.patchversion"_s,
             u"p.ci.buildnumber"_s});
  } else {
    AddBytes({u"p.ci.tot"_s, u"p.ci.static"_s, u"p.ci.dynamic"_s, u"p.ci.cmd"_s});
  }
}

}  // namespace

std::optional<VexaResponse> VexaResponse::Decode(SRecord const& record) {
  auto const type = static_cast<VexaMessageType>(record.Address & 0xFF);
  VexaResponse response{0, type, record.Address, {}};
  Decoder decoder(record, response.Properties);
  response.Serial = decoder.Int();
  bool const isEmpty = decoder.AtEnd();
  switch (type) {
    case VexaMessageType::Inf:
      decoder.Inf();
      break;
    case VexaMessageType::Rvf:
      if (!isEmpty) decoder.Rvf();
      break;
    case VexaMessageType::Lde:
      if (isEmpty) break;
      decoder.MaskAndDeviceType();
      decoder.AddBytes({Property::LaserEnable});
      break;
    case VexaMessageType::Chc:
      if (!isEmpty) decoder.Chc();
      break;
    case VexaMessageType::Swdl:
      decoder.Swdl();
      break;
    case VexaMessageType::Rwsn:
      response.Properties.Set(Property::SerialNumber, response.Serial);
      break;
    case VexaMessageType::Rwsv:
      if (!isEmpty) decoder.Rwsv();
      break;
    case VexaMessageType::Rtdd:
      if (!isEmpty) decoder.Rtdd();
      break;
    case VexaMessageType::Rwem:
      decoder.Rwem();
      break;
    case VexaMessageType::Rwci:
      decoder.Rwci();
      break;
    case VexaMessageType::Rwmd:
      if (record.Data.size() >= 6) decoder.AddBytes({Property::Mode, u"currentMode"_s});
      break;
    default:
      return std::nullopt;
  }
  return response;
}

}  // namespace Kavrel::Orvo::Vexa

#include "devices/bus/vexa/VexaOperations.h"

#include <limits>
#include <stdexcept>

#include "devices/bus/messages/PropertyNames.h"

namespace Kavrel::Orvo::Vexa {
namespace {

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using T = VexaMessageType;

// --- Requests that read ----------------------------------------------------------------------------------------------

template <T Type>
SRecord Global(Addressee const&) {
  return VexaMessageFactory::MakeParameterlessGlobal(Type);
}

template <T Type, HWBit... Channels>
SRecord Inco(Addressee const& unit) {
  return VexaMessageFactory::MakeIncoRequest(unit.Serial, Type, HWMask{Channels...});
}

template <T Type, char Subcommand>
SRecord IncoExtra(Addressee const& unit) {
  return VexaMessageFactory::MakeIncoRequest(unit.Serial, Type, QByteArray(1, Subcommand));
}

// --- Requests that write ---------------------------------------------------------------------------------------------

QByteArray const& AccessCode(Addressee const& unit) {
  if (unit.AccessCode.isEmpty()) throw std::runtime_error("The units' access code is not set (device.access_code)");
  return unit.AccessCode;
}

SRecord Seac(Addressee const& unit, T type, QByteArray const& payload) {
  return VexaMessageFactory::MakeSeacRequestWithPayload(unit.Serial, AccessCode(unit), type, payload);
}

template <class... Numbers>
QByteArray Bytes(Numbers... numbers) {
  QByteArray bytes;
  (Append(bytes, numbers), ...);
  return bytes;
}

std::uint8_t LowByte(PropertyValue const& value) { return static_cast<std::uint8_t>(value.UnboxInt()); }

SRecord WriteLaser(Addressee const& unit, QString const&, PropertyValue const& value) {
  return VexaMessageFactory::MakeSeacRequestWithPayload(unit.Serial, AccessCode(unit), T::Lde, Bytes(LowByte(value)),
                                                        {HWBit::LASP, HWBit::LASL});
}

SRecord WriteSerialNumber(Addressee const& unit, QString const&, PropertyValue const& value) {
  return Seac(unit, T::Rwsn, Bytes(value.UnboxInt()));
}

SRecord WriteScale(Addressee const& unit, QString const&, PropertyValue const& value) {
  return VexaMessageFactory::MakeSeacRequestWithFloatData(unit.Serial, AccessCode(unit), T::Rwsv,
                                                          {{HWBit::PS0Y, value.UnboxDouble()}});
}

SRecord WriteMode(Addressee const& unit, QString const&, PropertyValue const& value) {
  return Seac(unit, T::Rwmd, Bytes(LowByte(value)));
}

SRecord ActivateSoftware(Addressee const& unit, QString const& property, PropertyValue const& value) {
  if (property == u"p.swdla.boot") return IncoExtra<T::Swdl, '\xAA'>(unit);
  return Seac(unit, T::Swdl, Bytes(std::uint8_t{0}, LowByte(value)));
}

SRecord PrepareMemory(Addressee const& unit, QString const&, PropertyValue const& value) {
  auto const length = value.UnboxInt();
  return Seac(unit, T::Rwem, Bytes(std::uint8_t{1}, static_cast<std::uint8_t>(length > 0), length));
}

SRecord EraseMemory(Addressee const& unit, QString const&, PropertyValue const& value) {
  return Seac(unit, T::Rwem, Bytes(std::uint8_t{2}, value.UnboxInt()));
}

SRecord ReadMemory(Addressee const& unit) {
  return VexaMessageFactory::MakeIncoRequest(unit.Serial, T::Rwem, Bytes(std::uint8_t{3}, 128, 0));
}

// "0000000400000100AABBCCDD": the number of bytes, the address, and the bytes to write. Without bytes the memory is
// read.
SRecord AccessMemory(Addressee const& unit, QString const&, PropertyValue const& value) {
  auto const text = value.UnboxString().toLatin1();
  auto const bytes = QByteArray::fromHex(text);
  if (bytes.size() < 8 || bytes.toHex().toUpper() != text) {
    throw std::invalid_argument("Memory access needs a length, an address and data in hexadecimal digits");
  }
  auto const length = qFromBigEndian<std::uint32_t>(bytes.data());
  auto const address = qFromBigEndian<std::uint32_t>(bytes.data() + 4);
  if (bytes.size() == 8) {
    return VexaMessageFactory::MakeIncoRequest(unit.Serial, T::Rwem, Bytes(std::uint8_t{3}, length, address));
  }
  return Seac(unit, T::Rwem, Bytes(std::uint8_t{4}, length, address) + bytes.sliced(8));
}

// "256,1000": address and length.
SRecord BeginCheckSum(Addressee const& unit, QString const&, PropertyValue const& value) {
  auto const parts = value.UnboxString().split(u',');
  if (parts.size() < 2) throw std::invalid_argument("A checksum needs an address and a length");
  return Seac(unit, T::Rwem, Bytes(std::uint8_t{5}, std::uint8_t{1}, parts[0].toInt(), parts[1].toInt()));
}

}  // namespace

std::vector<VexaOperation> const& VexaOperations() {
  static std::vector<VexaOperation> const operations = {
      {T::Inf,
       {Property::Temperature, Property::BatteryVoltage, Property::BatteryCurrent},
       Global<T::Inf>,
       nullptr,
       5s},
      {T::Rvf, {Property::IncZX, Property::IncZY}, Global<T::Rvf>},
      {T::Lde, {Property::LaserEnable}, Inco<T::Lde, HWBit::LASP, HWBit::LASL>, WriteLaser},
      {T::Rwsn, {Property::SerialNumber}, Inco<T::Rwsn>, WriteSerialNumber},
      {T::Rwsv, {Property::Psd0Y_Scale}, Inco<T::Rwsv, HWBit::PS0Y>, WriteScale},
      {T::Rwem,
       {u"p.em.id"_s, u"p.em.state"_s, u"p.em.size"_s, u"p.em.pagesize"_s, u"p.em.sectorsize"_s},
       IncoExtra<T::Rwem, 0>},
      {T::Rwem, {u"p.em.erase"_s}, nullptr, EraseMemory},
      {T::Rwem, {u"p.em.data"_s}, ReadMemory, AccessMemory},
      {T::Rwem, {u"p.em.checksum"_s}, IncoExtra<T::Rwem, 5>, BeginCheckSum, 0s, true},
      {T::Rwem, {u"p.em.prepare"_s}, nullptr, PrepareMemory},
      {T::Swdl, {u"p.swdla.state"_s, u"p.swdla.boot"_s}, IncoExtra<T::Swdl, 0>, ActivateSoftware},
      {T::Rwci, {u"p.ci.tot"_s, u"p.ci.static"_s, u"p.ci.dynamic"_s, u"p.ci.cmd"_s}, IncoExtra<T::Rwci, 0>},
      {T::Rwci,
       {u"p.ci.group"_s, u"p.ci.number"_s, u"p.ci.majorversion"_s, u"p.ci.minorversion"_s, u"p.ci.patchversion"_s,
        u"p.ci.buildnumber"_s},
       IncoExtra<T::Rwci, 1>,
       nullptr,
       30min},
      {T::Chc,
       {u"p.battery.voltage"_s, u"p.battery.current"_s, u"p.battery.abscapacity"_s, u"p.battery.relcapacity"_s,
        u"p.adapter.voltage"_s, u"p.charger.status"_s},
       Inco<T::Chc, HWBit::IBAT>},
      {T::Rwmd, {Property::Mode}, Inco<T::Rwmd>, WriteMode},
      // The diagnostic data never change: read them once.
      {T::Rtdd,
       {u"p.diagnostics.dataset"_s, Property::DiagnosticData},
       IncoExtra<T::Rtdd, 0>,
       nullptr,
       std::chrono::milliseconds(std::numeric_limits<std::uint32_t>::max())},
  };
  return operations;
}

}  // namespace Kavrel::Orvo::Vexa

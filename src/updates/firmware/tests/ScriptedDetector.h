#pragma once

#include <QVersionNumber>

#include "devices/bus/messages/Bytes.h"
#include "devices/bus/tests/ScriptedVexaUnit.h"
#include "updates/firmware/tests/SwdlSample.h"

namespace Kavrel::Orvo {

// A detector with an external flash memory that answers the frames of a firmware update. As in a real flash memory,
// a write only clears bits.
struct ScriptedDetector {
  static constexpr int SectorSize = 1024, Sectors = 32;
  static constexpr char const* AccessCode = "code";

  Vexa::ScriptedVexaUnit Unit{.DeviceType = 61};  // OrvoGar_M
  int Group = 5, Number = 12;
  QVersionNumber Version{3, 0, 4};
  bool HasChecksum = true;
  bool TakesFirmware = true;
  QByteArray Memory = QByteArray(Sectors * SectorSize, '\x5A');

  bool IsPrepared = false, IsInvalidated = false;
  bool HasRebooted = false;  // the test then ends the link
  int Erases = 0;
  // Erased while its running program was invalid: it would not start again.
  bool HasLostLastProgram = false;
  qsizetype LongestWrite = 0;

  // Empty if there is no answer. A refused request has no effect.
  QByteArray Answer(QByteArrayView request, bool isRefused = false) {
    using namespace Vexa;
    SRecord const frame = SRecord::Decode(request).Record;
    if (frame.Address & C1C2::GLCO) return Unit.Answer(request);
    ByteReader reader(frame.Data);
    if (reader.Read<std::int32_t>() != Unit.Serial) return {};
    bool const isWrite = frame.Address & C1C2::SEAC;
    if (isWrite && reader.Take(4).toByteArray() != AccessCode) return {};

    QByteArray payload;
    auto const type = static_cast<VexaMessageType>(frame.Address & 0xFF);
    if (type == VexaMessageType::Rwem) payload = AccessMemory(reader, isWrite, isRefused);
    if (type == VexaMessageType::Swdl) payload = Activate(reader, isWrite, isRefused);
    if (type == VexaMessageType::Lde) payload = QByteArray(2, '\0');
    if (type == VexaMessageType::Rwci) {
      payload = Pack('\1', Group, Number, Version.majorVersion(), Version.minorVersion(), Version.microVersion(), 77);
    }
    if (payload.isEmpty()) return {};
    auto const control = static_cast<std::uint16_t>(frame.Address & (C1C2::INCO | 0xFF));
    return SRecord{SRecord::Response, control, Pack(Unit.Serial).append(payload)}.Encode(false);
  }

 private:
  template <class... Numbers>
  static QByteArray Pack(Numbers... numbers) {
    QByteArray bytes;
    (Append(bytes, numbers), ...);
    return bytes;
  }

  QByteArray AccessMemory(ByteReader& reader, bool isWrite, bool isRefused) {
    char const command = reader.Read<char>(), result = isRefused;
    // The second number is the memory's size in a unit that only the detector knows.
    if (command == 0) return Pack(command, '\1', short{9}, short{1}, short{256}, short{SectorSize});
    if (command == 1) {
      IsPrepared = reader.Read<char>();
      return Pack(command, '\0');
    }
    if (command == 2) {
      int const address = reader.Read<int>();
      if (!isRefused) Memory.replace(address, SectorSize, QByteArray(SectorSize, '\xFF'));
      ++Erases;
      HasLostLastProgram |= IsInvalidated;
      return Pack(command, address, result);
    }
    if (command == 5) return HasChecksum ? Checksum(reader, isWrite, isRefused) : QByteArray();
    int const count = reader.Read<int>(), address = reader.Read<int>();
    if (command == 3) return isRefused ? Pack(command, 0) : Pack(command, count).append(Memory.mid(address, count));
    LongestWrite = std::max<qsizetype>(LongestWrite, count);
    for (int i = 0; i < count && !isRefused; ++i) Memory[address + i] &= reader.Read<char>();
    return Pack(command, address, result);
  }

  QByteArray Checksum(ByteReader& reader, bool isStart, bool isRefused) {
    if (isStart) {
      if (isRefused) return Pack('\5', '\1', '\1');
      reader.Take(1);
      int const address = reader.Read<int>(), length = reader.Read<int>();
      m_Checksum = SampleChecksum(Memory.mid(address, length));
      m_Percent = 0;
      return Pack('\5', '\1', '\0');
    }
    if (!m_Checksum) return Pack('\5', '\0');
    m_Percent = std::min(m_Percent + 50, 100);
    return m_Percent < 100 ? Pack('\5', '\1', static_cast<char>(m_Percent)) : Pack('\5', '\2', *m_Checksum);
  }

  QByteArray Activate(ByteReader& reader, bool isWrite, bool isRefused) {
    if (reader.Read<char>() == '\xAA') {
      Reboot();
      return {};
    }
    if (isWrite && !isRefused) IsInvalidated = reader.Read<char>() == 3;
    return Pack('\0', isRefused ? '\2' : '\1');
  }

  // Runs the version that the first metadata block names.
  void Reboot() {
    HasRebooted = true;
    if (!std::exchange(IsInvalidated, false) || !TakesFirmware) return;
    qsizetype record = 28;
    for (int i = 0; i < 3; ++i) record += 2 + static_cast<std::uint8_t>(Memory[record + 1]);
    Version = QVersionNumber::fromString(QString::fromLatin1(Memory.mid(record + 2, Memory[record + 1])));
  }

  std::optional<std::uint32_t> m_Checksum;
  int m_Percent = 0;
};

}  // namespace Kavrel::Orvo

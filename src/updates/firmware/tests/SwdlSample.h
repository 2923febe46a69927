#pragma once

#include <QByteArray>
#include <QRandomGenerator>
#include <QString>

namespace Kavrel::Orvo {

// The checksum of the scripted detector.
inline std::uint32_t SampleChecksum(QByteArrayView bytes) {
  std::uint32_t sum = 2166136261;
  for (char const byte : bytes) sum = (sum ^ static_cast<std::uint8_t>(byte)) * 16777619;
  return sum;
}

// An application of a firmware file for tests.
struct SwdlSample {
  static constexpr int SectorSize = 512;

  QByteArray Id = "5-12", Version = "3.1.0", Type = "node", Name = "Main";
  int Address = 0x1000, Length = 1300;

  QByteArray Image() const {
    QRandomGenerator random(Address);
    QByteArray image(Length, '\0');
    for (char& byte : image) byte = static_cast<char>(random.generate());
    return image;
  }

  QByteArray Xml() const {
    QByteArray const image = Image();
    QByteArray sectors;
    for (int offset = 0; offset < Length; offset += SectorSize) {
      sectors += "\n<sector nr=\"9\" length=\"1\">" + image.mid(offset, SectorSize).toHex().toUpper() + "</sector>";
    }
    auto const number = [](qint64 value) { return QByteArray::number(value); };
    return "<application location=\"external\" address=\"" + number(Address) + "\">\n<name>" + Name + "</name><type>" +
           Type + "</type><id>" + Id + "</id><date>2026</date><version>" + Version +
           "</version><startaddress memory=\"cpuram\">0x80000000</startaddress><length>" + number(Length) +
           "</length><checksum>" + number(static_cast<std::int32_t>(SampleChecksum(image))) +
           "</checksum>\n<data sectors=\"" + number((Length + SectorSize - 1) / SectorSize) + "\" size=\"0x200\">" +
           sectors + "\n</data>\n</application>";
  }

  // Made without the parser.
  QByteArray Metadata() const {
    QByteArray texts;
    char type = 0;
    for (QByteArray const& text : {Name, Id, QByteArray("2026"), Version}) {
      texts.append(type++).append(static_cast<char>(text.size())).append(text);
    }
    QByteArray block = QByteArray::fromHex("0100 01 02");
    for (qint64 const value : std::initializer_list<qint64>{Address, 0x80000000, Length, 0x80000000,
                                                            SampleChecksum(Image()), texts.size()}) {
      for (int shift = 0; shift < 32; shift += 8) block += static_cast<char>(value >> shift);
    }
    return block.append(texts).leftJustified(256, '\0');
  }
};

inline QByteArray SwdlXml(std::initializer_list<SwdlSample> applications) {
  QByteArray xml = "<swdlfile>\n<platform name=\"P\"><id>7</id><product>Detector</product></platform>\n";
  for (auto const& application : applications) xml += application.Xml() + '\n';
  return xml + "</swdlfile>\n";
}

}  // namespace Kavrel::Orvo

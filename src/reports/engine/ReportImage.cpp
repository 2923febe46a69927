#include "reports/engine/ReportImage.h"

#include <QBuffer>
#include <QPainter>
#include <QtEndian>

namespace Kavrel::Orvo {
namespace {

template <class T>
T BigEndian(QByteArrayView data, qsizetype offset) {
  return qFromBigEndian<T>(data.data() + offset);
}

std::optional<ImageHeader> ReadPngHeader(QByteArrayView data) {
  if (data.size() < 33 || !data.startsWith("\x89PNG\r\n\x1a\n") || data.sliced(12, 4) != "IHDR") return {};
  auto const width = BigEndian<quint32>(data, 16), height = BigEndian<quint32>(data, 20);
  int const type = data[25];
  static constexpr int Channels[] = {1, 0, 3, 1, 2, 0, 4};
  if (width == 0 || height == 0 || width > 0x7fff || height > 0x7fff) return {};
  if (type < 0 || type > 6 || Channels[type] == 0) return {};
  return ImageHeader{.Format = ReportImageFormat::Png,
                     .Width = static_cast<int>(width),
                     .Height = static_cast<int>(height),
                     .Bits = data[24],
                     .Channels = Channels[type],
                     .HasPalette = type == 3,
                     .IsInterlaced = data[28] != 0};
}

// Walks the segments up to the frame header: a preview inside a segment has frame headers of its own.
std::optional<ImageHeader> ReadJpegHeader(QByteArrayView data) {
  if (!data.startsWith("\xff\xd8")) return {};
  for (qsizetype at = 2; at + 10 <= data.size();) {
    if (static_cast<uchar>(data[at]) != 0xff) return {};
    int const marker = static_cast<uchar>(data[at + 1]);
    if (marker == 0xff) {  // a fill byte
      ++at;
      continue;
    }
    bool const isFrame = marker >= 0xc0 && marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc;
    if (isFrame) {
      int const height = BigEndian<quint16>(data, at + 5), width = BigEndian<quint16>(data, at + 7);
      if (width == 0 || height == 0) return {};
      return ImageHeader{.Format = ReportImageFormat::Jpeg,
                         .Width = width,
                         .Height = height,
                         .Bits = data[at + 4],
                         .Channels = data[at + 9],
                         .HasPalette = false,
                         .IsInterlaced = false};
    }
    at += 2 + BigEndian<quint16>(data, at + 2);
  }
  return {};
}

}  // namespace

std::optional<ImageHeader> ReadImageHeader(QByteArrayView data) {
  auto header = ReadPngHeader(data);
  return header ? header : ReadJpegHeader(data);
}

std::optional<ReportImage> ReportImage::From(QByteArray const& bytes) {
  if (auto const header = ReadImageHeader(bytes)) return ReportImage(bytes, *header);
  if (!bytes.isEmpty()) qCritical("A report's picture is neither PNG nor JPEG.");
  return From(QImage::fromData(bytes));
}

std::optional<ReportImage> ReportImage::From(QImage const& picture) {
  if (picture.isNull()) return {};
  QImage opaque(picture.size(), QImage::Format_RGB888);
  opaque.fill(Qt::white);
  QPainter(&opaque).drawImage(0, 0, picture);
  QByteArray png;
  QBuffer buffer(&png);
  opaque.save(&buffer, "PNG");
  auto const header = ReadImageHeader(png);
  return header ? std::optional(ReportImage(png, *header)) : std::nullopt;
}

}  // namespace Kavrel::Orvo

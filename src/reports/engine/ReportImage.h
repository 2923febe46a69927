#pragma once

#include <QByteArray>
#include <QImage>
#include <optional>

namespace Kavrel::Orvo {

enum class ReportImageFormat { Png, Jpeg };

// The header of a PNG or JPEG file. The pixels are not decoded.
struct ImageHeader {
  ReportImageFormat Format;
  int Width, Height;
  int Bits;      // of one channel
  int Channels;  // PNG: 1 grey or palette, 2 grey with alpha, 3 colour, 4 colour with alpha
  bool HasPalette, IsInterlaced;
};
std::optional<ImageHeader> ReadImageHeader(QByteArrayView data);

// An encoded picture of a report. The spreadsheet and the PDF contain PNG and JPEG files unchanged. Copies share their
// bytes.
class ReportImage {
 public:
  // Empty when the bytes are not a picture. Other formats than PNG and JPEG are converted to PNG.
  static std::optional<ReportImage> From(QByteArray const& bytes);
  // A render of the scene or a graph, made opaque on white.
  static std::optional<ReportImage> From(QImage const& picture);

  ReportImageFormat RawFormat() const { return m_Header.Format; }
  int Width() const { return m_Header.Width; }
  int Height() const { return m_Header.Height; }
  ImageHeader const& Header() const { return m_Header; }
  QByteArray const& Encode() const { return m_Data; }

  bool operator==(ReportImage const& other) const { return m_Data == other.m_Data; }

 private:
  ReportImage(QByteArray data, ImageHeader const& header) : m_Data(std::move(data)), m_Header(header) {}

  QByteArray m_Data;
  ImageHeader m_Header;
};

}  // namespace Kavrel::Orvo

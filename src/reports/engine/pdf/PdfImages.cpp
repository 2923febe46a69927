#include "reports/engine/pdf/PdfImages.h"

#include <QBuffer>
#include <QtEndian>
#include <optional>

namespace Kavrel::Orvo {
namespace {

struct PngParts {
  QByteArray Pixels, Palette;
  bool HasTransparency = false;
};

PngParts ReadPngParts(QByteArray const& png) {
  PngParts parts;
  for (qsizetype at = 8; at + 12 <= png.size();) {
    auto const length = qsizetype(qFromBigEndian<quint32>(png.constData() + at));
    QByteArrayView const type = QByteArrayView(png).sliced(at + 4, 4);
    QByteArray const data = png.mid(at + 8, length);
    if (type == "IDAT") parts.Pixels += data;
    if (type == "PLTE") parts.Palette = data;
    if (type == "tRNS") parts.HasTransparency = true;
    at += 12 + length;
  }
  return parts;
}

QByteArray Dictionary(ImageHeader const& header, QByteArray const& colorSpace) {
  return "/Type /XObject /Subtype /Image /Width " + QByteArray::number(header.Width) + " /Height " +
         QByteArray::number(header.Height) + " /BitsPerComponent " + QByteArray::number(header.Bits) + " /ColorSpace " +
         colorSpace;
}

// The rows of a PNG are filtered and compressed just as a PDF may have them.
std::optional<int> WritePng(PdfFile& file, QByteArray const& png, QByteArray const& more = {}) {
  auto const header = ReadImageHeader(png);
  if (!header || header->IsInterlaced || header->Bits > 8 || header->Channels % 2 == 0) return {};
  PngParts const parts = ReadPngParts(png);
  if (parts.HasTransparency) return {};
  QByteArray colorSpace = header->Channels == 3 ? "/DeviceRGB" : "/DeviceGray";
  if (header->HasPalette) {
    colorSpace = "[/Indexed /DeviceRGB " + QByteArray::number(parts.Palette.size() / 3 - 1) + " <" +
                 parts.Palette.toHex() + ">]";
  }
  return file.AddStream(
      Dictionary(*header, colorSpace) + " /Filter /FlateDecode /DecodeParms << /Predictor 15 /Colors " +
          QByteArray::number(header->Channels) + " /BitsPerComponent " + QByteArray::number(header->Bits) +
          " /Columns " + QByteArray::number(header->Width) + " >>" + more,
      parts.Pixels, true);
}

QByteArray EncodePng(QImage const& picture) {
  QByteArray png;
  QBuffer buffer(&png);
  picture.save(&buffer, "PNG");
  return png;
}

}  // namespace

QByteArray PdfImages::Use(ReportImage const& picture) {
  auto const known = m_Names.constFind(picture.Encode());
  if (known != m_Names.cend()) return *known;
  QByteArray const name = "/I" + QByteArray::number(m_Names.size() + 1);
  m_Resources += name + " " + PdfReference(Write(picture)) + " ";
  return *m_Names.insert(picture.Encode(), name);
}

int PdfImages::Write(ReportImage const& picture) {
  ImageHeader const& header = picture.Header();
  if (header.Format == ReportImageFormat::Png) {
    if (auto const number = WritePng(m_File, picture.Encode())) return *number;
  } else if (header.Bits == 8 && (header.Channels == 1 || header.Channels == 3)) {
    return m_File.AddStream(
        Dictionary(header, header.Channels == 3 ? "/DeviceRGB" : "/DeviceGray") + " /Filter /DCTDecode",
        picture.Encode(), true);
  }
  // Colours and transparency become two pictures.
  QImage image = QImage::fromData(picture.Encode());
  if (image.isNull()) image = QImage(1, 1, QImage::Format_RGB888);
  image = image.convertToFormat(QImage::Format_ARGB32);
  QImage mask = image.convertToFormat(QImage::Format_Alpha8);
  mask.reinterpretAsFormat(QImage::Format_Grayscale8);
  auto const transparency = WritePng(m_File, EncodePng(mask));
  auto const colors = WritePng(m_File, EncodePng(image.convertToFormat(QImage::Format_RGB888)),
                               transparency ? " /SMask " + PdfReference(*transparency) : QByteArray());
  return colors.value();
}

}  // namespace Kavrel::Orvo

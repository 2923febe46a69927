#include "reports/engine/pdf/PdfFile.h"

#include <QStringEncoder>

#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {

int PdfFile::Reserve() {
  m_Places.push_back(0);
  return static_cast<int>(m_Places.size());
}

void PdfFile::Write(int number, QByteArray const& content) {
  m_Places[static_cast<std::size_t>(number) - 1] = m_Data.size();
  m_Data += QByteArray::number(number) + " 0 obj\n" + content + "\nendobj\n";
}

int PdfFile::Add(QByteArray const& content) {
  int const number = Reserve();
  Write(number, content);
  return number;
}

void PdfFile::WriteStream(int number, QByteArray const& dictionary, QByteArray const& data, bool isCompressed) {
  QByteArray const stream = isCompressed ? data : qCompress(data).mid(4);  // after Qt's own length
  QByteArray const filter = isCompressed ? "" : " /Filter /FlateDecode";
  Write(number, "<< " + dictionary + filter + " /Length " + QByteArray::number(stream.size()) + " >>\nstream\n" +
                    stream + "\nendstream");
}

int PdfFile::AddStream(QByteArray const& dictionary, QByteArray const& data, bool isCompressed) {
  int const number = Reserve();
  WriteStream(number, dictionary, data, isCompressed);
  return number;
}

QByteArray PdfFile::Finish(int catalog, int information) {
  qsizetype const start = m_Data.size();
  QByteArray const size = QByteArray::number(m_Places.size() + 1);
  m_Data += "xref\n0 " + size + "\n0000000000 65535 f \n";
  for (qsizetype const place : m_Places) m_Data += QByteArray::number(place).rightJustified(10, '0') + " 00000 n \n";
  m_Data += "trailer\n<< /Size " + size + " /Root " + PdfReference(catalog) + " /Info " + PdfReference(information) +
            " >>\nstartxref\n" + QByteArray::number(start) + "\n%%EOF\n";
  return std::move(m_Data);
}

QByteArray PdfReference(int number) { return QByteArray::number(number) + " 0 R"; }

QByteArray PdfNumber(double value) {
  QByteArray text = QByteArray::number(value, 'f', 3);
  while (text.endsWith('0')) text.chop(1);
  if (text.endsWith('.')) text.chop(1);
  return text == "-0" ? "0" : text;
}

QByteArray PdfText(QString const& text) {
  QByteArray const bytes = QStringEncoder(QStringEncoder::Utf16BE)(text);
  return "<FEFF" + bytes.toHex() + ">";
}

}  // namespace Kavrel::Orvo

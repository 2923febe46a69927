#pragma once

#include <QByteArray>
#include <QString>
#include <vector>

namespace Kavrel::Orvo {

// The objects of a PDF file, numbered from 1, in the order in which they are written.
class PdfFile {
 public:
  // A number for an object that others refer to before it is written.
  int Reserve();
  void Write(int number, QByteArray const& content);
  int Add(QByteArray const& content);
  // The dictionary comes without its brackets and the length. Data that is compressed already names its filter there.
  void WriteStream(int number, QByteArray const& dictionary, QByteArray const& data, bool isCompressed = false);
  int AddStream(QByteArray const& dictionary, QByteArray const& data, bool isCompressed = false);

  QByteArray Finish(int catalog, int information);

 private:
  QByteArray m_Data = "%PDF-1.7\n%\xe2\xe3\xcf\xd3\n";
  std::vector<qsizetype> m_Places;
};

// "12 0 R", by which one object refers to another.
QByteArray PdfReference(int number);
QByteArray PdfNumber(double value);
// Text for people, such as a title, in any script.
QByteArray PdfText(QString const& text);

}  // namespace Kavrel::Orvo

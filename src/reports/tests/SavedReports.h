#pragma once

#include <QDir>
#include <QRegularExpression>

#include "platform/Files.h"
#include "testing/OutputOf.h"

// Reads saved reports back with independent programs.
namespace Kavrel::Orvo {

// One line for each line of the pages, with single spaces between the words. Minus signs are read as hyphens.
inline std::string PdfText(QString const& path) {
  QStringList lines = OutputOf("pdftotext", {"-layout", path, "-"}).replace(u'\u2212', '-').split('\n');
  for (QString& line : lines) line = line.simplified();
  lines.removeAll(QString());
  return lines.join('\n').toStdString();
}

// The same for the rows of all sheets, with numbers as a spreadsheet program shows them.
inline std::string SpreadsheetText(QString const& path) {
  QString const script = R"(
import openpyxl, sys
def text(cell):
    decimals = len(cell.number_format.partition(".")[2])
    return f"{cell.value:.{decimals}f}" if decimals else str(cell.value)
for sheet in openpyxl.load_workbook(sys.argv[1]):
    for row in sheet.iter_rows():
        words = " ".join(text(cell) for cell in row if cell.value is not None).split()
        if words: print(*words))";
  return OutputOf("/usr/bin/python3", {"-X", "utf8", "-c", script, path}).toStdString();
}

// The sizes of the pictures in a PDF, in their order.
inline QList<QSize> PdfPictures(QString const& path) {
  static QRegularExpression const picture(R"(image +(\d+) +(\d+))");
  QList<QSize> sizes;
  for (auto const& match : picture.globalMatch(OutputOf("pdfimages", {"-list", path})))
    sizes << QSize(match.captured(1).toInt(), match.captured(2).toInt());
  return sizes;
}

// Keeps a copy as pictures/<name>.pdf in the working folder, to be looked at. `tools/make-templates --thumbnails` uses
// the one that is named after its template.
inline void KeepReport(QString const& path, QString const& name) {
  QDir().mkpath("pictures");
  CopyFileSafely(path, "pictures/" + name + ".pdf");
}

}  // namespace Kavrel::Orvo

#include "reports/engine/pdf/PdfExport.h"

#include "platform/Files.h"
#include "reports/engine/pdf/PagePainter.h"

namespace Kavrel::Orvo {

std::vector<QSizeF> SaveAsPdf(Workbook const& workbook, ReportFontCollection const& fonts, QString const& path) {
  PdfFile file;
  PdfFonts pdfFonts;
  PdfImages images(file);
  int const catalog = file.Reserve(), pages = file.Reserve(), resources = file.Reserve();

  std::vector<std::pair<Worksheet const*, SheetPage>> all;
  for (Worksheet const& sheet : workbook.Sheets)
    for (SheetPage& page : BreakIntoPages(sheet)) all.emplace_back(&sheet, std::move(page));

  PagePainter painter(workbook, fonts, pdfFonts, images);
  QByteArray kids;
  std::vector<QSizeF> sizes;
  for (auto const& [sheet, page] : all) {
    QSizeF const size = sizes.emplace_back(sheet->Page.Size());
    int const number = static_cast<int>(sizes.size());
    int const content = file.AddStream("", painter.Paint(*sheet, page, number, static_cast<int>(all.size())));
    kids += PdfReference(file.Add("<< /Type /Page /Parent " + PdfReference(pages) + " /MediaBox [0 0 " +
                                  PdfNumber(size.width()) + " " + PdfNumber(size.height()) + "] /Resources " +
                                  PdfReference(resources) + " /Contents " + PdfReference(content) + " >>")) +
            " ";
  }
  file.Write(resources, "<< /Font " + pdfFonts.Write(file) + " /XObject " + images.Resources() + " >>");
  file.Write(pages, "<< /Type /Pages /Count " + QByteArray::number(sizes.size()) + " /Kids [" + kids + "] >>");
  file.Write(catalog, "<< /Type /Catalog /Pages " + PdfReference(pages) + " >>");

  DocumentProperties const& properties = workbook.Properties;
  QByteArray information = "<< /Title " + PdfText(properties.Title) + " /Author " + PdfText(properties.Author) +
                           " /Keywords " + PdfText(properties.Keywords) + " /Creator " +
                           PdfText(properties.Application);
  if (properties.Created.isValid())
    information += " /CreationDate (" + properties.Created.toUTC().toString("'D:'yyyyMMddHHmmss'Z'").toLatin1() + ")";
  int const informationNumber = file.Add(information + " >>");
  WriteFileSafely(path, file.Finish(catalog, informationNumber));
  return sizes;
}

}  // namespace Kavrel::Orvo

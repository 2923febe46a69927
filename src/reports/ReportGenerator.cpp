#include "reports/ReportGenerator.h"

#include <QThreadPool>

#include "reports/engine/TextLayout.h"

namespace Kavrel::Orvo {
namespace {

constexpr double SecondsForPicture = 10;

// A picture that fails leaves its cell empty.
CellValue MakePicture(PictureMaker const& maker) {
  try {
    return maker ? ToCellValue(maker()) : CellValue();
  } catch (std::exception const& error) {
    Log::Exception(ReportGenerator::MODULE, error);
    return {};
  }
}

}  // namespace

ReportGenerator::ReportGenerator(ReportServices const& services, ExcelTemplate report, QString folder,
                                 std::unique_ptr<IReportVM> vm)
    : m_Services(services),
      m_Template(std::move(report)),
      m_Folder(std::move(folder)),
      m_Vm(std::move(vm)),
      m_Tags(services.Units) {
  m_Vm->DeclareTags(m_Tags);
}

Routine ReportGenerator::Create() {
  auto const run = std::make_shared<std::optional<TemplateRun>>();
  auto const read = [run, report = m_Template, folder = m_Folder] { run->emplace(report.Content(), folder); };
  Routine reading = m_Services.Threads.Finish(read);
  co_await reading;

  auto const workbook = std::make_shared<Workbook>(Fill(**run));
  Pictures pictures;
  Routine preparing = PreparePictures(*workbook, pictures);
  co_await preparing;

  auto const layOut = [workbook, pictures, &fonts = m_Services.Fonts] {
    QThreadPool decoders;
    for (auto const& [cell, maker] : pictures) {
      decoders.start([cell = cell, maker = maker] { cell->Value = MakePicture(maker); });
    }
    decoders.waitForDone();
    FitRowHeights(*workbook, fonts);
  };
  Routine layingOut = m_Services.Threads.Finish(layOut);
  co_await layingOut;
  m_Report = std::make_shared<ExcelReport>(std::move(*workbook), m_Services.Fonts);
}

Workbook ReportGenerator::Fill(TemplateRun& run) {
  QStringList const includes = run.Includes();
  m_ContainsPhoto = includes.contains("Components/_IR.xlsx") || includes.contains("Components/_Photo.xlsx");
  m_Tags.Register(run);
  run.SetUserFunction("T", TranslationFunction(m_Services.Lexicon));
  run.SetUserFunction("Truncate", TruncateFunction());
  Workbook workbook = run.Run();
  workbook.Properties = {.Title = m_Vm->FileName(),
                         .Keywords = m_Vm->Fileprog(),
                         .Author = m_Vm->Operator(),
                         .Company = m_Vm->Company(),
                         .HyperlinkBase = m_Services.MakerAddress,
                         .Application = m_Services.ProductName,
                         .Created = QDateTime::currentDateTimeUtc()};
  return workbook;
}

// One after the other: each may change the scene first.
Routine ReportGenerator::PreparePictures(Workbook& workbook, Pictures& pictures) {
  for (Worksheet& sheet : workbook.Sheets) {
    for (Row& row : sheet.Rows) {
      for (Cell& cell : row.Cells) {
        if (!std::holds_alternative<LatePicture>(cell.Value)) continue;
        Routine picture = PreparePicture(cell, pictures);
        co_await picture;
      }
    }
  }
}

Routine ReportGenerator::PreparePicture(Cell& cell, Pictures& pictures) {
  auto const result = std::make_shared<ImageResult>();
  try {
    std::get<LatePicture>(cell.Value)(result);
  } catch (std::exception const& error) {
    Log::Exception(MODULE, error);
  }
  double const end = m_Services.Frames.Time() + SecondsForPicture;
  // Also stop waiting when nobody else holds the result, because then it will never be set.
  auto const isOver = [this, &result, end] {
    return result->IsSet() || result.use_count() == 1 || m_Services.Frames.Time() >= end;
  };
  if (!isOver()) co_await Until(isOver);
  if (!result->IsSet() && result.use_count() > 1) {
    Log::Error("ImageResult", u"The SetImage method was not called within 10s");
  }
  pictures.emplace_back(&cell, result->Maker());
}

}  // namespace Kavrel::Orvo

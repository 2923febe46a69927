#pragma once

#include <QPainter>
#include <QRegularExpression>

#include "platform/Files.h"
#include "reports/engine/TextLayout.h"
#include "reports/engine/template/TemplateRun.h"

namespace Kavrel::Orvo {

// Fills any template of the application with made-up data: every table has the same number of rows, and every text of
// a user is as long as the field allows.
struct TemplateSample {
  int Rows = 8;
  bool IsSecondCase = false;  // of what differs between measurements: adjusted, a spacer shaft, thermal values …
  QString Name = "Pump";      // of everything that has a name
  QString Notes{};
  int Photos = 0;
  TemplateRun::UserFunction Translate;

  Workbook Fill(QString const& folder, QString const& file, ReportFontCollection const& fonts) const {
    m_Names.clear(), m_Columns.clear();
    Workbook workbook = Load(folder, file);
    for (char const* const part : {"Components/_Photo.xlsx", "Components/_IR.xlsx"}) Load(folder, part);
    TemplateRun run(std::move(workbook), folder);
    for (QString const& name : m_Names) {
      if (name == "row0" || m_Columns.contains(name)) continue;
      run.SetValue(name, ValueOf(name));
      run.SetUserFunction(name, [this, name](TemplateRun::Arguments const& arguments) {
        return CallOf(name, arguments.empty() ? QString() : CellText(arguments.front()));
      });
      run.SetUserFormat(name, [](auto const&) { return 0xffb7ed62; });
    }
    run.SetUserFunction("T", Translate);
    run.SetUserFunction("Truncate", [](TemplateRun::Arguments const& arguments) {
      QString const text = CellText(arguments.at(0));
      auto const length = static_cast<qsizetype>(std::get<double>(arguments.at(1)));
      return text.size() > length ? text.left(length) + "..." : text;
    });
    for (auto const& [table, columns] : m_Columns) run.AddTable(table, TableOf(table, columns));
    Workbook filled = run.Run();
    for (Worksheet& sheet : filled.Sheets)
      for (Row& row : sheet.Rows)
        for (Cell& cell : row.Cells)
          if (std::holds_alternative<LatePicture>(cell.Value)) cell.Value = {};
    FitRowHeights(filled, fonts);
    filled.Properties.Title = Name;
    return filled;
  }

 private:
  Workbook Load(QString const& folder, QString const& file) const {
    Workbook workbook = Workbook::Load(ReadFile(folder + '/' + file, 1 << 20), file);
    for (Worksheet const& sheet : workbook.Sheets) {
      Collect(sheet.Page.FooterText);
      for (Row const& row : sheet.Rows)
        for (Cell const& cell : row.Cells) Collect(CellText(cell.Value));
    }
    return workbook;
  }

  void Collect(QString const& text) const {
    static QRegularExpression const quoted("\"[^\"]*\""), name("([A-Za-z_][\\w-]*)(?:\\.(\\w+))?");
    static QRegularExpression const tag("\\{\\{(?:fill )?(.*?)\\}\\}");
    auto const collect = [&](QString const& expression) {
      for (auto const& match : name.globalMatch(QString(expression).remove(quoted))) {
        if (match.hasCaptured(2))
          m_Columns[match.captured(1)].insert(match.captured(2));
        else
          m_Names.insert(match.captured(1));
      }
    };
    for (auto const& match : tag.globalMatch(text)) collect(match.captured(1));
    if (text.startsWith("if ")) collect(text.mid(3));
    if (text.startsWith("each ")) m_Columns[text.mid(5)], m_Names.remove(text.mid(5));
  }

  CellValue ValueOf(QString const& name) const {
    static QStringList const first = {
        "hasFeet",   "hasDetector", "HasDistances",    "SameHeadings",  "HasReferencePoints", "softfoot_available",
        "HasResult", "HasShims",    "hasaveragefound", "hasaverageleft"};
    static QStringList const second = {"IsAdjusted",      "isspacer",  "IsThermalEnabled", "HasThermalOnFeet",
                                       "hasLaser",        "hasLevel",  "SHOWGAP",          "HasUncertain",
                                       "HasNotFound",     "IsShimmed", "IsMeasuredAgain",  "IsOutdated",
                                       "IsBeforeSoftfoot"};
    static QStringList const names = {"TITLE", "FILENAME", "OPERATOR", "COMPANY", "TOLERANCE_NAME"};
    if (first.contains(name)) return name != "SameHeadings" || !IsSecondCase;
    if (second.contains(name)) return IsSecondCase && name != "SHOWGAP";
    if (names.contains(name)) return Name;
    if (name.startsWith("OtherDay")) return IsSecondCase ? "12-31-2026" : "";
    if (name == "NOTES") return Notes;
    if (name.startsWith("legend")) return "✓ used for the average";
    if (name == "FILEDATETIME") return "2026-12-27 09:41";
    if (name == "StartTimeStopTime") return "2026-12-27 09:41 -> 2026-12-27 11:41";
    if (name == "numberOfSlots" || name == "DATATABLE" || name == "NumberOfPoints" || name.startsWith("rows"))
      return double(Rows);
    if (name == "softfoot_time") return "12-28-2025 10:41 AM – 12-27-2026 11:41 AM";
    if (name.contains("unit", Qt::CaseInsensitive)) return name.contains("angle") ? "mm/100 mm" : "mm";
    if (name.contains("SERIAL", Qt::CaseInsensitive)) return Rows > 0 ? "1234567, 7654321" : "";
    if (name.contains("HEADING")) return "Offset (mm)";
    if (name.contains("REFERENCE", Qt::CaseInsensitive)) return "Best fit through all points";
    return "-12.34";
  }

  CellValue CallOf(QString const& function, QString const& argument) const {
    if (function == "OtherDay") return ValueOf(function);
    if (function == "IMG") return argument.contains("company_logo") ? CellValue() : Picture(512, 256);
    if (function == "Photo") return Picture(800, 600);
    if (function == "m-caption") return argument == "/m1" ? "S" : "M";
    if (function == "m-name") return Name;
    if (function == "ResultHeader") return "Offset (mm)";
    if (function.contains("text", Qt::CaseInsensitive)) return "Out of tolerance";
    return "-12.34";
  }

  ReportTable TableOf(QString const& table, QSet<QString> const& columns) const {
    bool const isPhotos = table.startsWith("Photos") || table.startsWith("IR");
    int count = Rows;
    if (isPhotos) count = table == "Photos" ? Photos : table == "PhotosPairs" ? (Photos + 1) / 2 : 0;
    if (table.startsWith("average")) count = 1;
    if (table == "StatTable") count = std::min(count, 8);  // a row for each kind of statistic
    ReportTable result{QStringList(columns.begin(), columns.end()), {}};
    for (int row = 0; row < count; ++row) {
      auto& values = result.Rows.emplace_back();
      for (QString const& column : result.Columns) values.push_back(ColumnOf(table, column, row));
    }
    return result;
  }

  CellValue ColumnOf(QString const& table, QString const& column, int row) const {
    static QStringList const names = {"Name", "MachineName", "Comment"};
    if (column.startsWith("Is") || column.startsWith("Has") || column.startsWith("Status") || column == "Uncertain" ||
        column == "NotFound")
      return row % 3 == 0 && column != "IsLocked" && column != "IsLevel";
    if (column == "FirstRowForIndex") return true;
    if (column == "SoftfootTime") return ValueOf("softfoot_time");
    if (names.contains(column) && table != "StatTable") return row % 2 == 0 ? Name : QString();
    if (table == "PlainValues" && column == "Column2") return row % 2 == 0 ? Name : QString();
    if (table == "DistanceTable" && column == "Column2")
      return row % 5 == 0 ? CellText(Translate({QString("Name")})) : QString("S - M (mm)");
    if (table == "DistanceTable" && column == "Column3" && row % 5 == 0) return Name;
    if (column == "index" || column == "Index" || column == "IndexLabel" || column == "CouplingIndex" ||
        column == "Coupling" || (column == "Column1" && table != "tbldist"))
      return QString::number(row + 1);
    if (column == "MachineIndex") return double(row % 3);
    if (column.contains("Label")) return "F" + QString::number(row % 4 + 1);
    if (column == "First") return "a";
    if (column == "Second") return 2 * row + 1 < Photos ? "b" : "";
    if (column == "Path") return "a";
    if (column == "Column10") return "2026-12-27 09:41";
    return "-12.34";
  }

  static CellValue Picture(int width, int height) {
    static std::map<int, CellValue> known;
    if (known.contains(width)) return known[width];
    QImage image(width, height, QImage::Format_RGB32);
    image.fill(QColor(0xd8d6c3));
    QPainter painter(&image);
    painter.drawRect(4, 4, width - 9, height - 9), painter.drawLine(0, 0, width, height);
    painter.end();
    return known[width] = *ReportImage::From(image);
  }

  mutable QSet<QString> m_Names;
  mutable std::map<QString, QSet<QString>> m_Columns;
};

}  // namespace Kavrel::Orvo

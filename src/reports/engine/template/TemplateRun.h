#pragma once

#include <QHash>
#include <map>

#include "reports/engine/template/TemplateBlocks.h"

namespace Kavrel::Orvo {

struct ReportTable {
  QStringList Columns;
  std::vector<std::vector<CellValue>> Rows;
};

// Fills a template, a workbook with tags, with named values, tables, functions and formats. README.md beside this
// file shows what a template can say. Reading the template and running it are two steps: the run evaluates
// everything but late pictures, so it belongs on the thread of the data and is over quickly.
class TemplateRun : private ExpressionNames {
 public:
  using Arguments = std::vector<CellValue>;
  using TableSource = std::function<std::optional<ReportTable>()>;
  using UserFunction = std::function<CellValue(Arguments const&)>;
  // The colour that fills the cell; an empty result leaves the cell as it is.
  using UserFormat = std::function<std::optional<QRgb>(Arguments const&)>;

  // Included workbooks are named from the folder. Throws ReportError.
  TemplateRun(Workbook workbook, QString const& folder);

  void SetValue(QString const& name, CellValue value) { m_Values[name] = std::move(value); }
  void AddTable(QString const& name, ReportTable table) { m_Tables[name] = std::move(table); }
  // The table is read when the template first uses it; null counts as no such table.
  void AddTable(QString const& name, TableSource source) { m_TableSources[name] = std::move(source); }
  void SetUserFunction(QString const& name, UserFunction function) { m_Functions[name] = std::move(function); }
  void SetUserFormat(QString const& name, UserFormat format) { m_Formats[name] = std::move(format); }

  // The included workbooks by the names that the template gives them, also where a condition leaves their rows out.
  QStringList Includes() const;

  // Returns the filled workbook. Call it only once. Throws a ReportError that names the cell.
  Workbook Run();

 private:
  struct Loop {
    QString Name;
    ReportTable const* Table;
    std::size_t Row;
  };

  CellValue Value(QString const& name) const override;
  CellValue Column(QString const& table, QString const& column) const override;
  CellValue Call(QString const& function, Arguments const& arguments) const override;

  ReportTable const* FindTable(QString const& name) const;
  void Write(std::vector<TemplateBlock> const& blocks, std::vector<Row>& rows);
  void WriteRow(TemplateBlock const& block, std::vector<Row>& rows);
  void WriteTable(TemplateBlock const& block, std::vector<Row>& rows);
  CellValue Fill(TemplateText const& text) const;
  int FilledFormat(int format, QRgb color);
  QString FillPageText(QString const& text, QString const& sheet) const;

  Workbook m_Workbook;
  std::vector<std::vector<TemplateBlock>> m_Sheets;
  QHash<QString, CellValue> m_Values;
  mutable std::map<QString, ReportTable> m_Tables;
  mutable QHash<QString, TableSource> m_TableSources;  // of the tables that are not read yet
  QHash<QString, UserFunction> m_Functions;
  QHash<QString, UserFormat> m_Formats;

  std::vector<Loop> m_Loops;
  std::map<std::pair<int, QRgb>, int> m_FilledFormats;
  bool m_BreaksBefore = false;
  int m_TableCount = 0;
  std::vector<std::size_t>* m_Entries = nullptr;  // the first row of each entry of the table that is being written
};

}  // namespace Kavrel::Orvo

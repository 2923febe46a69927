#include "reports/engine/template/TemplateRun.h"

#include <algorithm>
#include <ranges>

#include "platform/CompositeFormat.h"
#include "reports/engine/ReportError.h"

namespace Kavrel::Orvo {
namespace {

// An error in a cell is reported with the cell's name.
template <class Action>
auto At(TemplatePlace const& place, Action const& action) {
  try {
    return action();
  } catch (std::exception const& error) {
    throw ReportError(place.ToText() + ": " + QString::fromUtf8(error.what()));
  }
}

QStringList IncludesOf(std::vector<TemplateBlock> const& blocks) {
  QStringList files;
  for (TemplateBlock const& block : blocks) {
    if (block.Kind == BlockKind::Include) files.push_back(block.Name);
    files += IncludesOf(block.Body) + IncludesOf(block.Else);
  }
  return files;
}

bool HasLoop(std::vector<TemplateBlock> const& blocks) {
  return std::ranges::any_of(blocks, [](TemplateBlock const& block) {
    return block.Kind == BlockKind::Each || HasLoop(block.Body) || HasLoop(block.Else);
  });
}

constexpr double PictureHeight = 100;  // at least, of a row with pictures

}  // namespace

TemplateRun::TemplateRun(Workbook workbook, QString const& folder) : m_Workbook(std::move(workbook)) {
  for (Worksheet& sheet : m_Workbook.Sheets) m_Sheets.push_back(ReadTemplate(m_Workbook, sheet, folder));
}

QStringList TemplateRun::Includes() const {
  QStringList files;
  for (auto const& blocks : m_Sheets) files += IncludesOf(blocks);
  return files;
}

Workbook TemplateRun::Run() {
  for (std::size_t i = 0; i < m_Sheets.size(); ++i) {
    Worksheet& sheet = m_Workbook.Sheets[i];
    std::vector<Row> rows;
    m_BreaksBefore = false;
    Write(m_Sheets[i], rows);
    sheet.Rows = std::move(rows);
    if (!sheet.ColumnWidths.empty()) sheet.ColumnWidths.erase(sheet.ColumnWidths.begin());  // the commands
    sheet.Page.HeaderText = FillPageText(sheet.Page.HeaderText, sheet.Name);
    sheet.Page.FooterText = FillPageText(sheet.Page.FooterText, sheet.Name);
  }
  // A sheet on which nothing was written, such as one for photos, is left out.
  if (std::ranges::any_of(m_Workbook.Sheets, [](Worksheet const& sheet) { return !sheet.Rows.empty(); }))
    std::erase_if(m_Workbook.Sheets, [](Worksheet const& sheet) { return sheet.Rows.empty(); });
  return std::move(m_Workbook);
}

ReportTable const* TemplateRun::FindTable(QString const& name) const {
  if (TableSource const source = m_TableSources.take(name)) {
    if (auto table = source()) m_Tables[name] = std::move(*table);
  }
  auto const found = m_Tables.find(name);
  return found != m_Tables.end() ? &found->second : nullptr;
}

void TemplateRun::Write(std::vector<TemplateBlock> const& blocks, std::vector<Row>& rows) {
  for (TemplateBlock const& block : blocks) {
    m_BreaksBefore |= block.BreaksBefore;
    if (block.KeepsRowAbove && !rows.empty()) rows.back().KeepsWithNext = true;
    switch (block.Kind) {
      case BlockKind::Row:
        WriteRow(block, rows);
        break;
      case BlockKind::If:
        Write(At(block.Place, [&] { return block.Condition.IsTrue(*this); }) ? block.Body : block.Else, rows);
        break;
      case BlockKind::Include:
        Write(block.Body, rows);
        break;
      case BlockKind::Each: {
        ReportTable const* const table = FindTable(block.Name);
        if (!table) At(block.Place, [&] { throw ReportError(Format(u"there is no table \"{0}\"", block.Name)); });
        m_Loops.push_back({block.Name, table, 0});
        auto* const entries = std::exchange(m_Entries, nullptr);
        for (std::size_t row = 0; row < table->Rows.size(); ++row) {
          m_Loops.back().Row = row;
          std::size_t const first = rows.size();
          Write(block.Body, rows);
          if (entries && rows.size() > first) entries->push_back(first);
        }
        m_Entries = entries;
        m_Loops.pop_back();
        break;
      }
      case BlockKind::Table:
        WriteTable(block, rows);
    }
  }
}

void TemplateRun::WriteRow(TemplateBlock const& block, std::vector<Row>& rows) {
  Row& row = rows.emplace_back(block.Source);
  row.BreaksBefore = std::exchange(m_BreaksBefore, false);
  for (TemplateCell const& tagged : block.Cells) {
    At(tagged.Place, [&] {
      Cell& cell = row.Cells[tagged.Column];
      cell.Value = Fill(tagged.Text);
      if (!tagged.Text.Fill) return;
      auto const format = m_Formats.constFind(tagged.Text.Fill->Name());
      if (format == m_Formats.cend())
        throw ReportError(Format(u"there is no format \"{0}\"", tagged.Text.Fill->Name()));
      auto const color = (*format)(tagged.Text.Fill->Arguments(*this));
      if (color) cell.Format = FilledFormat(cell.Format, *color);
    });
  }
}

// A page ends neither after the first entry of a table nor between its last three, of which one may be an average.
// Without entries there is no heading either. Pictures can be alone on a page.
void TemplateRun::WriteTable(TemplateBlock const& block, std::vector<Row>& rows) {
  std::size_t const first = rows.size();
  bool const breaksBefore = m_BreaksBefore;
  std::vector<std::size_t> entries;
  auto* const outer = std::exchange(m_Entries, &entries);
  Write(block.Body, rows);
  m_Entries = outer;
  if (!HasLoop(block.Body) && rows.size() > first) entries.push_back(rows.size() - 1);
  if (entries.empty()) {
    rows.resize(first);
    m_BreaksBefore |= breaksBefore;
    return;
  }
  ++m_TableCount;
  std::size_t const second = entries[std::min<std::size_t>(entries.size() - 1, 1)];
  std::size_t const lastThree = entries[std::max<std::size_t>(entries.size(), 3) - 3];
  for (std::size_t row = first; row < rows.size(); ++row) {
    rows[row].Table = m_TableCount;
    rows[row].IsTableHead = row < entries.front();
    bool const isSmall = rows[row].Height < PictureHeight;
    if (row < entries.front() || (isSmall && (row < second || (row >= lastThree && row + 1 < rows.size()))))
      rows[row].KeepsWithNext = true;
  }
}

// A tag alone keeps its value as it is; together with text or other tags it becomes text.
CellValue TemplateRun::Fill(TemplateText const& text) const {
  if (text.Pieces.size() == 1 && text.Pieces.front().Tag) return text.Pieces.front().Tag->Evaluate(*this);
  QString result;
  for (auto const& piece : text.Pieces) {
    if (!piece.Tag) {
      result += piece.Text;
      continue;
    }
    CellValue const value = piece.Tag->Evaluate(*this);
    if (IsPicture(value)) throw ReportError(QStringLiteral("a picture needs a cell of its own"));
    result += CellText(value);
  }
  return result;
}

int TemplateRun::FilledFormat(int format, QRgb color) {
  auto const [known, isNew] = m_FilledFormats.try_emplace({format, color}, 0);
  if (isNew) {
    CellFormat filled = m_Workbook.Formats[format];
    filled.Fill = color;
    known->second = m_Workbook.FormatIndex(filled);
  }
  return known->second;
}

// In the texts of the page's edges "&" begins a code, so that of a value is doubled. The spreadsheet format allows them
// 255 characters: values get what the template's own text leaves.
QString TemplateRun::FillPageText(QString const& text, QString const& sheet) const {
  constexpr qsizetype MaxLength = 255;
  if (!TemplateText::HasTags(text)) return text;
  try {
    TemplateText const parts(text);
    qsizetype left = MaxLength;
    for (auto const& piece : parts.Pieces) left = std::max<qsizetype>(left - piece.Text.size(), 0);
    QString result;
    for (auto const& piece : parts.Pieces) {
      QString value = piece.Tag ? CellText(piece.Tag->Evaluate(*this)) : QString();
      while (value.size() + value.count('&') > left) value.chop(1);
      left -= value.size() + value.count('&');
      result += piece.Text + value.replace('&', "&&");
    }
    return result;
  } catch (ReportError const& error) {
    throw ReportError(Format(u"{0}, sheet \"{1}\", header or footer: {2}", m_Workbook.Name, sheet, error.what()));
  }
}

CellValue TemplateRun::Value(QString const& name) const {
  if (auto const value = m_Values.constFind(name); value != m_Values.cend()) return *value;
  if (name == "row0" || name == "row1") {
    if (m_Loops.empty()) throw ReportError(Format(u"\"{0}\" has a meaning only between \"each\" and \"end\"", name));
    return static_cast<double>(m_Loops.back().Row) + (name == "row1" ? 1 : 0);
  }
  if (ReportTable const* const table = FindTable(name)) return static_cast<double>(table->Rows.size());
  throw ReportError(Format(u"there is no value \"{0}\"", name));
}

CellValue TemplateRun::Column(QString const& table, QString const& column) const {
  auto const isNamed = [&](Loop const& loop) { return loop.Name == table; };
  auto const loop = std::ranges::find_if(m_Loops | std::views::reverse, isNamed);
  if (loop == m_Loops.rend())
    throw ReportError(Format(u"\"{0}.{1}\" needs rows between \"each {0}\" and \"end\"", table, column));
  qsizetype const index = loop->Table->Columns.indexOf(column);
  if (index < 0) throw ReportError(Format(u"the table \"{0}\" has no column \"{1}\"", table, column));
  return loop->Table->Rows[loop->Row][static_cast<std::size_t>(index)];
}

CellValue TemplateRun::Call(QString const& function, Arguments const& arguments) const {
  auto const found = m_Functions.constFind(function);
  if (found == m_Functions.cend()) throw ReportError(Format(u"there is no function \"{0}\"", function));
  return (*found)(arguments);
}

}  // namespace Kavrel::Orvo

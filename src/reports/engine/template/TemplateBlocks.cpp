#include "reports/engine/template/TemplateBlocks.h"

#include "platform/CompositeFormat.h"
#include "platform/Files.h"
#include "reports/engine/ReportError.h"

namespace Kavrel::Orvo {
namespace {

constexpr qint64 MaxFileSize = 64 << 20;

class TemplateReader {
 public:
  TemplateReader(Workbook& workbook, QString folder) : m_Workbook(workbook), m_Folder(std::move(folder)) {}

  std::vector<TemplateBlock> Read(Worksheet sheet, QString const& file) {
    m_Files.push_back(file);
    SheetReader reader{*this, std::move(sheet), {}, 0};
    reader.Name = Format(u"{0}, sheet \"{1}\"", file, reader.Sheet.Name);
    auto blocks = reader.ReadBlocks(nullptr);
    m_Files.pop_back();
    return blocks;
  }

 private:
  struct SheetReader {
    TemplateReader& Owner;
    Worksheet Sheet;
    QString Name;
    int Next;

    [[noreturn]] static void Fail(TemplatePlace const& place, QString const& reason) {
      throw ReportError(place.ToText() + ": " + reason);
    }

    // Up to the "end" of the given command, or to the end of the sheet.
    std::vector<TemplateBlock> ReadBlocks(TemplateBlock const* command, bool* hasElse = nullptr) {
      std::vector<TemplateBlock> blocks;
      while (Next < static_cast<int>(Sheet.Rows.size())) {
        Row& row = Sheet.Rows[Next];
        TemplatePlace const place{Name, Next++, 0};
        QString const text = row.Cells.empty() ? QString() : CellText(row.Cells.front().Value).trimmed();
        if (text.isEmpty()) {
          blocks.push_back(ReadRow(std::move(row), place));
          continue;
        }
        auto const refuse = [&](int column) {
          Fail({Name, place.Row, column}, "this row holds a command and is not written");
        };
        for (int column = 1; column < static_cast<int>(row.Cells.size()); ++column)
          if (!IsEmpty(row.Cells[column].Value)) refuse(column);
        for (auto const& picture : row.Pictures)
          if (picture.Column > 0) refuse(picture.Column);
        if (IsWord(text, "keep")) {
          // It becomes an empty "if", which no merged range can cross.
          TemplateBlock& block = blocks.emplace_back(BlockKind::If, place);
          block.KeepsRowAbove = true;
          block.BreaksBefore = row.BreaksBefore;
          continue;
        }
        bool const isElse = IsWord(text, "else");
        if (isElse || IsWord(text, "end")) {
          if (row.BreaksBefore) {  // an empty "if" keeps it for the next row
            blocks.emplace_back(BlockKind::If, place).BreaksBefore = true;
          }
          if (!command || (isElse && (!hasElse || *hasElse))) Fail(place, Format(u"\"{0}\" has no beginning", text));
          if (isElse) *hasElse = true;
          CheckMergedCells(blocks);
          return blocks;
        }
        TemplateBlock block = ReadCommand(text, place);
        block.BreaksBefore = row.BreaksBefore;
        blocks.push_back(std::move(block));
      }
      if (command) Fail(command->Place, "\"end\" is missing");
      CheckMergedCells(blocks);
      return blocks;
    }

    // Office programs like to begin a cell with a capital.
    static bool IsWord(QString const& text, char const* word) {
      return text.compare(QLatin1StringView(word), Qt::CaseInsensitive) == 0;
    }

    TemplateBlock ReadCommand(QString const& text, TemplatePlace const& place) {
      QString const word = text.section(' ', 0, 0), rest = WithPlainQuotes(text.section(' ', 1).trimmed());
      TemplateBlock block(BlockKind::Each, place);
      if (IsWord(word, "each") && !rest.isEmpty()) {
        block.Name = rest;
        block.Body = ReadBlocks(&block);
      } else if (IsWord(text, "table")) {
        block.Kind = BlockKind::Table;
        block.Body = ReadBlocks(&block);
      } else if (IsWord(word, "if")) {
        block.Kind = BlockKind::If;
        Try(place, [&] { block.Condition = Expression(rest); });
        bool hasElse = false;
        block.Body = ReadBlocks(&block, &hasElse);
        if (hasElse) block.Else = ReadBlocks(&block, &hasElse);
      } else if (IsWord(word, "include") && rest.size() > 2 && rest.startsWith('"') && rest.endsWith('"')) {
        block.Kind = BlockKind::Include;
        block.Name = rest.mid(1, rest.size() - 2);
        Try(place, [&] { block.Body = Owner.Include(block.Name); });
      } else {
        Fail(place, Format(u"\"{0}\" is no command", text));
      }
      return block;
    }

    template <class Action>
    static void Try(TemplatePlace const& place, Action const& action) {
      try {
        action();
      } catch (std::exception const& error) {
        Fail(place, QString::fromUtf8(error.what()));
      }
    }

    TemplateBlock ReadRow(Row row, TemplatePlace const& place) {
      TemplateBlock block(BlockKind::Row, place);
      if (!row.Cells.empty()) {
        if (row.Cells.front().ColumnSpan > 1) Fail(place, "the column of the commands has no merged cells");
        row.Cells.erase(row.Cells.begin());
      }
      for (auto& picture : row.Pictures)
        if (picture.Column-- == 0) picture.X -= Sheet.ColumnWidth(0), picture.Column = 0;
      std::erase_if(row.Pictures, [](PlacedPicture const& picture) { return picture.X + picture.Width <= 0; });
      for (auto& picture : row.Pictures) picture.X = std::max(picture.X, 0.0);
      for (int column = 0; column < static_cast<int>(row.Cells.size()); ++column) {
        auto const* text = std::get_if<QString>(&row.Cells[column].Value);
        if (!text || !TemplateText::HasTags(*text)) continue;
        TemplatePlace const cell{Name, place.Row, column + 1};
        Try(cell, [&] { block.Cells.push_back({column, cell, TemplateText(*text)}); });
      }
      block.BreaksBefore = row.BreaksBefore;
      block.Source = std::move(row);
      return block;
    }

    // A merged range stays whole only when its rows are written together.
    static void CheckMergedCells(std::vector<TemplateBlock> const& blocks) {
      for (std::size_t i = 0; i < blocks.size(); ++i) {
        auto const& cells = blocks[i].Source.Cells;
        for (int column = 0; column < static_cast<int>(cells.size()); ++column) {
          for (std::size_t row = 1; row < static_cast<std::size_t>(cells[column].RowSpan); ++row) {
            if (i + row >= blocks.size() || blocks[i + row].Kind != BlockKind::Row)
              Fail({blocks[i].Place.Sheet, blocks[i].Place.Row, column + 1},
                   "these merged cells reach across a command");
          }
        }
      }
    }
  };

  std::vector<TemplateBlock> Include(QString const& file) {
    if (m_Files.contains(file)) throw ReportError(Format(u"{0} includes itself", file));
    Workbook included = Workbook::Load(ReadFile(PathBelow(m_Folder, file), MaxFileSize), file);
    std::vector<int> formats;
    for (CellFormat const& format : included.Formats) formats.push_back(m_Workbook.FormatIndex(format));
    for (Row& row : included.Sheets.front().Rows)
      for (Cell& cell : row.Cells) cell.Format = formats[cell.Format];
    return Read(std::move(included.Sheets.front()), file);
  }

  Workbook& m_Workbook;
  QString m_Folder;
  QStringList m_Files;  // that are being read, each included by the one before
};

}  // namespace

TemplateText::TemplateText(QStringView text) {
  for (qsizetype at = 0; at < text.size();) {
    qsizetype const start = text.indexOf(u"{{", at);
    QStringView const before = start < 0 ? text.mid(at) : text.mid(at, start - at);
    if (!before.isEmpty()) Pieces.push_back({before.toString(), {}});
    if (start < 0) break;
    qsizetype const end = text.indexOf(u"}}", start);
    if (end < 0) throw ReportError(Format(u"\"{0}\" has no end", text.mid(start)));
    QStringView const tag = text.mid(start + 2, end - start - 2).trimmed();
    if (tag.startsWith(u"fill ")) {
      Fill = Expression(tag.mid(5));
      if (!Fill->IsCall()) throw ReportError(Format(u"\"{0}\" names no format", tag));
    } else {
      Pieces.push_back({{}, Expression(tag)});
    }
    at = end + 2;
  }
}

std::vector<TemplateBlock> ReadTemplate(Workbook& workbook, Worksheet sheet, QString const& folder) {
  QString const file = workbook.Name;
  return TemplateReader(workbook, folder).Read(std::move(sheet), file);
}

}  // namespace Kavrel::Orvo

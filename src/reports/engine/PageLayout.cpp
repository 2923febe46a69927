#include "reports/engine/PageLayout.h"

#include <algorithm>
#include <set>

#include "reports/engine/SheetGeometry.h"

namespace Kavrel::Orvo {
namespace {

// Whether each row must be on the same page as the row above.
std::vector<bool> OnPageOfRowAbove(Worksheet const& sheet) {
  auto isHeld = HeldToRowAbove(sheet);
  for (std::size_t row = 1; row < sheet.Rows.size(); ++row)
    if (sheet.Rows[row - 1].KeepsWithNext && !sheet.Rows[row].BreaksBefore) isHeld[row] = true;
  return isHeld;
}

class PageBreaker {
 public:
  explicit PageBreaker(Worksheet const& sheet) : m_Sheet(sheet), m_Height(PageHeight(sheet)) {}

  std::vector<SheetPage> Run() {
    auto const isHeld = OnPageOfRowAbove(m_Sheet);
    int const count = static_cast<int>(m_Sheet.Rows.size());
    for (int first = 0, next = 0; first < count; first = next) {
      double height = 0;
      for (next = first; next == first || (next < count && isHeld[next]); ++next)
        height += RowHeight(m_Sheet.Rows[next]);
      bool const isFull = m_Y + height > m_Height + 0.01;
      if (m_Pages.empty() || (m_HasRows && (isFull || m_Sheet.Rows[first].BreaksBefore))) Begin(first);
      for (int row = first; row < next; ++row) {
        // Content that is higher than a page continues on the next pages.
        if (m_HasRows && m_Y + RowHeight(m_Sheet.Rows[row]) > m_Height + 0.01) Begin(row);
        Put(row);
        m_HasRows = true;
      }
    }
    return std::move(m_Pages);
  }

 private:
  void Begin(int firstRow) {
    bool const isFurther = !m_Pages.empty();
    m_Pages.emplace_back();
    m_Y = 0;
    m_HasRows = false;
    if (!isFurther) return;
    auto const& rows = m_Sheet.Rows;
    int const table = rows[firstRow].Table;
    auto const isHeading = [&](int row) {
      return rows[row].Table == 0 ? rows[row].RepeatsOnPages : rows[row].Table == table && rows[row].IsTableHead;
    };
    if (table != 0 && rows[firstRow].IsTableHead) return;
    int row = m_LastHeading;
    while (row < firstRow && !isHeading(row)) ++row;
    if (row < firstRow) m_LastHeading = row;
    for (; row < firstRow && isHeading(row); ++row) Put(row);
  }

  void Put(int row) {
    if (m_Sheet.Rows[row].IsHidden) return;
    m_Pages.back().push_back({row, m_Y});
    m_Y += m_Sheet.Rows[row].Height;
  }

  Worksheet const& m_Sheet;
  std::vector<SheetPage> m_Pages;
  double const m_Height;
  double m_Y = 0;
  bool m_HasRows = false;  // besides the heading rows
  int m_LastHeading = 0;   // where the search for the next begins
};

}  // namespace

double PageScale(Worksheet const& sheet) {
  double const width = SheetWidth(sheet);
  double const room = sheet.Page.Size().width() - sheet.Page.Left - sheet.Page.Right;
  return width > 0 ? std::min(sheet.Page.Scale, room / width) : sheet.Page.Scale;
}

double PageHeight(Worksheet const& sheet) {
  PageSetup const& page = sheet.Page;
  return (page.Size().height() - page.Top - page.Bottom) / PageScale(sheet);
}

std::vector<SheetPage> BreakIntoPages(Worksheet const& sheet) { return PageBreaker(sheet).Run(); }

std::optional<Worksheet> RepeatTableHeads(Worksheet& sheet) {
  auto const isTitle = [](Row const& row) { return row.RepeatsOnPages && row.Table != 0; };
  auto const title = std::ranges::find_if(sheet.Rows, isTitle);
  int const titledTable = title == sheet.Rows.end() ? 0 : title->Table;
  std::vector<Row> rows, rowsAfterTitledTable;
  bool hasTitle = false, isAfter = false;
  int next = 0;
  for (SheetPage const& page : BreakIntoPages(sheet)) {
    auto const first = std::ranges::find_if(page, [next](RowOnPage const& row) { return row.Row >= next; });
    if (first == page.end()) continue;
    isAfter |= hasTitle && sheet.Rows[first->Row].Table != titledTable;
    auto& written = isAfter ? rowsAfterTitledTable : rows;
    bool isFirstCopy = true;
    for (auto head = page.begin(); head != first; ++head) {
      if (sheet.Rows[head->Row].RepeatsOnPages) continue;
      Row& copy = written.emplace_back(sheet.Rows[head->Row]);
      copy.Table = 0;
      copy.BreaksBefore = std::exchange(isFirstCopy, false);
      copy.KeepsWithNext = true;
    }
    for (; next <= page.back().Row; ++next) {
      hasTitle |= isTitle(sheet.Rows[next]);
      Row& row = sheet.Rows[next];
      written.push_back(row.IsTableHead ? row : std::move(row));
    }
  }
  sheet.Rows = std::move(rows);
  if (!isAfter) return {};
  Worksheet rest = sheet;
  rest.Name = sheet.Name.left(24) + " (2)";
  rest.Rows = std::move(rowsAfterTitledTable);
  return rest;
}

std::vector<int> NeededBreaks(Worksheet const& sheet) {
  auto isHeld = OnPageOfRowAbove(sheet);
  isHeld.push_back(false);
  std::set<int> breaks;
  for (int row = 1; row < std::ssize(sheet.Rows); ++row)
    if (sheet.Rows[row].BreaksBefore) breaks.insert(row);
  for (SheetPage const& page : BreakIntoPages(sheet)) {
    int const next = page.empty() ? 0 : page.back().Row + 1;
    if (next < std::ssize(sheet.Rows) && !isHeld[next] && isHeld[next + 1]) breaks.insert(next);
  }
  return {breaks.begin(), breaks.end()};
}

}  // namespace Kavrel::Orvo

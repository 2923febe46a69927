"""The house style of all reports: the grid, the text styles and the pieces that every template shares.

A sheet has the command column A and a grid of 24 equal columns. Rows are written from top to bottom:

    page = book.page("Values")
    page.head("ValuesTitle")
    page.heading(T("Devices"))
    with page.table(), page.each("DEVICETABLE"):
        page.row(Cell(6, "{{DEVICETABLE.SlotName}}", BOLD), Cell(18, "{{DEVICETABLE.DeviceName}}"), style=LINE)
    page.closing()

src/reports/engine/template/README.md describes the tags and commands.
"""
import io
import re
import sys
import zipfile
from contextlib import contextmanager
from itertools import compress, product
from pathlib import Path

from openpyxl import Workbook
from openpyxl.styles import Alignment, Border, Font, PatternFill, Side
from openpyxl.utils import get_column_letter

SOURCE = Path(__file__).resolve().parents[2]
# The application's own colours.
COLORS = {name: "%02X%02X%02X" % (int(red), int(green), int(blue)) for name, red, green, blue in re.findall(
    r"NAMED_COLOR\((\w+), (\d+), (\d+), (\d+)\)", (SOURCE / "src/foundation/types/ColorConstants.h").read_text("utf-8"))}
INK, GREY, SAND = COLORS["Ink"], COLORS["BackgroundAccent"], COLORS["Background"]
PAPER, ACTIVE, WHITE = COLORS["BackgroundLight"], COLORS["ActiveBright"], "FFFFFF"
FONT = "Roboto"
GRID = 24
COLUMN_POINTS = 21  # the width of a grid column
WIDTH = GRID * COLUMN_POINTS

# A style is a dict; later ones override earlier ones. Combine them with "|".
PLAIN = dict(size=9.5, color=INK, bold=False, horizontal="left", vertical="center", shrink=True, wrap=False, indent=0,
             fill=None, top=None, bottom=None, left=None, right=None, text=True)
BOLD = dict(bold=True)
SOFT = dict(color=GREY)
LABEL = dict(color=GREY, size=8.5)
BIG = dict(size=15, bold=True)
# In spreadsheets, values in centered and right-aligned cells are numbers. Where such a cell shows a name, add TEXT after
# the alignment: a machine may be called "1.50".
CENTER, RIGHT = dict(horizontal="center", text=False), dict(horizontal="right", text=False)
TEXT = dict(text=True)
TOP, BOTTOM = dict(vertical="top"), dict(vertical="bottom")
INDENT = dict(indent=1)
WRAP = dict(wrap=True, shrink=False)
SHADED = dict(fill=PAPER)
LINE = dict(bottom=Side("thin", SAND))
LINE_ABOVE = dict(top=Side("thin", SAND))
RULE = dict(bottom=Side("thin", INK))
# White gaps between filled cells.
TILE = CENTER | dict(left=Side("thick", WHITE), right=Side("thick", WHITE))


TEXTS = SOURCE / "assets" / "texts" / "en-us.txt"
KEYS = set(re.findall(r"^(\S+) =", TEXTS.read_text(encoding="utf-8"), re.M))


def ask_for_text(key):
    if key not in KEYS:
        sys.exit(f"{TEXTS.name} has no text {key}")


def T(key):
    """The lexicon text report_template_<key>."""
    ask_for_text(f"report_template_{key}")
    return '{{T("%s")}}' % key


def IMG(image_type):
    return '{{IMG("/%s")}}' % image_type


class Cell:
    """`span` grid columns with a text; `rows` merges it with the rows below, where an empty Cell must take its place."""

    def __init__(self, span, text=None, *styles, rows=1):
        self.span, self.text, self.styles, self.rows = span, text, styles, rows


class Page:
    """Writes one sheet."""

    def __init__(self, sheet, title):
        self.sheet, self.last_row, self.is_together = sheet, 0, False
        sheet.title = title
        sheet.sheet_view.showGridLines = False
        sheet.column_dimensions["A"].width = 30
        for column in range(2, GRID + 2):
            sheet.column_dimensions[get_column_letter(column)].width = 4
        sheet.column_dimensions[get_column_letter(GRID + 2)].width = 0.2  # for together()
        sheet.page_setup.paperSize, sheet.page_setup.orientation = sheet.PAPERSIZE_A4, "portrait"
        margins = sheet.page_margins
        margins.left = margins.right = 0.62
        margins.top, margins.bottom, margins.header, margins.footer = 0.55, 0.7, 0.3, 0.35
        footer = sheet.oddFooter
        footer.left.text = "{{Truncate(FILENAME, 55)}}"  # leaves room for the page, in any script
        footer.right.text = f'{T("Page")} &P {T("PageOf")} &N'
        for part in (footer.left, footer.right):
            part.font, part.size, part.color = FONT + ",Regular", 8, GREY

    # Rows

    def row(self, *cells, height=18, style=None):
        """A row of cells from the left. With height=None it grows with its text."""
        self.last_row += 1
        row, column = self.last_row, 2
        if height:
            self.sheet.row_dimensions[row].height = height
        for cell in cells:
            if (row, column) not in self._merged_cells():
                self._write(cell, row, column, style or {})
            column += cell.span
        assert column <= GRID + 2, f"row {row} of {self.sheet.title} is wider than the grid"

    def _merged_cells(self):
        return {cell for cells in self.sheet.merged_cells.ranges if cells.max_row >= self.last_row for cell in cells.cells}

    def _write(self, cell, row, column, row_style):
        s = PLAIN | row_style
        for style in cell.styles:
            s |= style
        target = self.sheet.cell(row, column, cell.text)
        target.font = Font(name=FONT, size=s["size"], bold=s["bold"], color=s["color"])
        target.alignment = Alignment(horizontal=s["horizontal"], vertical=s["vertical"], wrap_text=s["wrap"],
                                     shrink_to_fit=s["shrink"], indent=s["indent"])
        if cell.text and s["text"]:
            target.number_format = "@"
        target.border = Border(**{edge: s[edge] or Side() for edge in ("left", "right", "top", "bottom")})
        if s["fill"]:
            target.fill = PatternFill("solid", fgColor=s["fill"])
        if cell.span > 1 or cell.rows > 1:
            self.sheet.merge_cells(start_row=row, start_column=column, end_row=row + cell.rows - 1,
                                   end_column=column + cell.span - 1)

    def gap(self, height=8):
        self.row(height=height)

    @contextmanager
    def together(self):
        """The rows written inside stay on one page. They must contain no command."""
        first, self.is_together = self.last_row + 1, True
        yield
        self.is_together = False
        self.sheet.merge_cells(start_row=first, start_column=GRID + 2, end_row=self.last_row, end_column=GRID + 2)

    @contextmanager
    def repeated(self):
        """The head of the table that data is taken from: spreadsheets repeat it on their pages without writing it again.
        Once per sheet."""
        first = self.last_row + 1
        yield
        self.sheet.print_title_rows = f"{first}:{self.last_row}"

    # Commands

    def command(self, text):
        self.last_row += 1
        self.sheet.cell(self.last_row, 1, text).font = Font(name=FONT, size=8, color="B04A00")

    def keep(self):
        """The last row stays on the page of the next one."""
        if not self.is_together:
            self.command("keep")

    @contextmanager
    def when(self, condition):
        """Call otherwise() inside for the rows of the other case."""
        self.command("if " + condition)
        yield
        self.command("end")

    def otherwise(self):
        self.command("else")

    @contextmanager
    def each(self, table):
        self.command("each " + table)
        yield
        self.command("end")

    @contextmanager
    def table(self):
        """What can be longer than a page. The rows before its `each`, or else before its last row, are repeated on each page.
        When the `each` has no rows, nothing is written."""
        self.command("table")
        yield
        self.command("end")

    # Shared pieces

    def head(self, title_key, *facts):
        """Program, name and logo; then date, operator, company and further facts, each a pair of label and tag.

        Facts that are empty are left out.
        """
        def title(text, *styles, program=T(title_key), height=28):
            self.row(Cell(18, program, SOFT, dict(size=10.5)), Cell(6, IMG("company_logo"), RIGHT, rows=2), height=16)
            self.row(Cell(17, text, BOLD, *styles), height=height)

        # A measurement has no name until it is finished, and many keep the name of the program.
        with self.when('FILENAME = "---"'):
            title(T("Unnamed"), SOFT, dict(size=19))
            self.otherwise()
            with self.when(f'TITLE = T("{title_key}")'):
                title("{{TITLE}}", dict(size=19), program=None)
                self.otherwise()
                with self.when("Truncate(TITLE, 40) = TITLE"):
                    title("{{TITLE}}", dict(size=19))
                    self.otherwise()
                    title("{{Truncate(TITLE, 110)}}", dict(size=12), WRAP, height=None)
        self.row(Cell(GRID, None, dict(bottom=Side("thick", ACTIVE))), height=5)
        self.gap()
        facts = [("Operator", "OPERATOR"), ("Company", "COMPANY"), *facts]
        for present in product((True, False), repeat=len(facts)):
            with self.when(" and ".join(f'{tag} {"<>" if is_set else "="} ""' for (_, tag), is_set in zip(facts, present))):
                self.facts(("Finished", "FILEDATETIME"), *compress(facts, present))

    def facts(self, *facts):
        """Labels with their values below them, side by side."""
        span = GRID // len(facts)
        self.row(*(Cell(span, T(key), LABEL) for key, _ in facts), height=14)
        self.row(*(cell for _, tag in facts for cell in (Cell(span - 1, "{{%s}}" % tag, WRAP, TOP), Cell(1))), height=None)

    def heading(self, text, note=None):
        """The title of a section, with an optional note at the right."""
        self.gap(14)
        self.keep()
        title = dict(size=11.5, bold=True)
        cells = [Cell(14, text, title), Cell(10, note, LABEL, RIGHT, TEXT, WRAP)] if note else [Cell(GRID, text, title)]
        self.row(*cells, height=21, style=RULE)
        self.keep()
        self.gap(4)
        self.keep()

    def tiles(self, label, cells, has_grades, big, height):
        """Values on the colours of their grades, with the grades below them where there are any. Each cell: span, value, grade
        and colour."""
        colored = lambda styles, part: [Cell(span, text[part] + fill, TILE, *styles) for span, *text, fill in cells]
        rows = lambda *styles: [Cell(span, value + fill, TILE, big, *styles, rows=2) for span, value, _, fill in cells]
        below = GRID - sum(span for span, *_ in cells)
        with self.when(has_grades):
            self.row(Cell(below, label, BOLD, WRAP, rows=2), *colored((big, BOTTOM), 0), height=height)
            self.row(Cell(below), *colored((TOP, dict(size=8.5)), 1), height=14)
            self.otherwise()
            self.row(Cell(below, label, BOLD, WRAP, rows=2), *rows(), height=height)
            self.row(*(Cell(span) for span in (below, *(span for span, *_ in cells))), height=14)
        self.keep()
        self.gap(3)

    def picture(self, tag, height):
        self.row(Cell(GRID, tag, CENTER), height=height)

    def notes(self):
        with self.when('NOTES <> ""'):
            with self.table():
                self.heading(T("Notes"))
                self.row(Cell(GRID, "{{NOTES}}", WRAP, TOP), height=None)
            self.keep()

    def photos(self):
        self.command('include "Components/_Photo.xlsx"')
        self.command('include "Components/_IR.xlsx"')

    def signature(self):
        """Without a drawn signature the line stays empty, to be signed on paper."""
        with self.together():
            self.gap(10)
            self.row(Cell(16), Cell(8, IMG("signature"), RULE, BOTTOM), height=48)
            self.row(Cell(16), Cell(8, T("Signature"), LABEL), height=16)

    def notes_and_signature(self):
        """On one page with the end of what is signed."""
        self.keep()
        self.notes()
        self.signature()

    def closing(self):
        """The end of every report. Photos come last, so that the signature is on the page of what is signed."""
        self.notes_and_signature()
        self.photos()


class Book:
    def __init__(self):
        self.workbook = Workbook()
        self.workbook.remove(self.workbook.active)

    def page(self, title):
        """A new sheet, which starts on a new page. A sheet on which the report writes nothing is left out."""
        return Page(self.workbook.create_sheet(), title)

    def to_bytes(self):
        """The same bytes on every run, with openpyxl 3.0 and 3.1: no times, no compression."""
        self.workbook.properties.creator = None
        for sheet in self.workbook:  # in the order in which they were merged
            sheet.merged_cells = sorted(sheet.merged_cells, key=lambda cells: (
                cells.max_row if cells.min_col == GRID + 2 else cells.min_row, cells.min_col))
        written, result = io.BytesIO(), io.BytesIO()
        self.workbook.save(written)
        with zipfile.ZipFile(written) as source, zipfile.ZipFile(result, "w") as target:
            for name in sorted(source.namelist()):
                data = source.read(name)
                if name == "docProps/core.xml":
                    data = re.sub(rb"\d{4}-\d\d-\d\dT[\d:]+Z", b"2000-01-01T00:00:00Z", data)
                elif name == "docProps/app.xml":
                    data = re.sub(rb">Microsoft.*</AppVersion>",
                                  b">Microsoft Excel</Application><AppVersion>3.0</AppVersion>", data)
                elif name == "xl/workbook.xml":
                    data = re.sub(rb"!\$(\d+):\$(\d+)<", rb"!\1:\2<", data)
                target.writestr(zipfile.ZipInfo(name), data)
        return result.getvalue()

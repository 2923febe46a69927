#!/usr/bin/env python3
"""Writes the templates of the tests into a folder: make_templates.py FOLDER

alignment.xlsx uses everything that a template can say; Components/_Photo.xlsx is included by it.
"""
import datetime
import os
import sys

from openpyxl import Workbook
from openpyxl.drawing.image import Image
from openpyxl.styles import Alignment, Border, Font, PatternFill, Side
from openpyxl.worksheet.pagebreak import Break
from openpyxl.worksheet.properties import PageSetupProperties
from PIL import Image as Picture

INK, SOFT, SAND, PAPER, DARK, ACTIVE = "2E2E2B", "6B6A61", "D8D6C3", "F1F2E9", "393939", "ECB600"
LINE = Side(style="thin", color=SAND)
COLUMNS = "BCDEFGHIJKLM"  # column A holds the commands


class Page:
    """Writes a sheet row by row."""

    def __init__(self, sheet, title):
        self.sheet, self.row = sheet, 0
        self.sheet.title = title
        self.sheet.sheet_view.showGridLines = False
        self.sheet.column_dimensions["A"].width = 24
        for column in COLUMNS:
            self.sheet.column_dimensions[column].width = 8.1
        setup = self.sheet.page_setup
        setup.paperSize, setup.orientation = 9, "portrait"
        margins = self.sheet.page_margins
        margins.left = margins.right = 0.55
        margins.top, margins.bottom, margins.header, margins.footer = 0.6, 0.8, 0.3, 0.4
        footer = sheet.oddFooter
        footer.left.text, footer.right.text = "{{FILENAME}}", '{{T("Page")}} &P / &N'
        for part in (footer.left, footer.right):
            part.font, part.size, part.color = "Arial,Regular", 8, SOFT

    def command(self, text):
        self.row += 1
        self.sheet.cell(self.row, 1, text).font = Font(name="Arial", size=8, color="B04A00")

    def line(self, *cells, height=None, rows=1):
        """Each cell: (first column, last column, text, style …)."""
        self.row += 1
        for first, last, text, *styles in cells:
            cell = self.sheet[f"{first}{self.row}"]
            cell.value = text
            cell.font = Font(name="Arial", size=9, color=INK)
            cell.alignment = Alignment(vertical="center")
            for style in styles:
                style(cell)
            if first != last or rows > 1:
                self.sheet.merge_cells(f"{first}{self.row}:{last}{self.row + rows - 1}")
        for row in range(self.row, self.row + rows):
            if height:
                self.sheet.row_dimensions[row].height = height
        self.row += rows - 1

    def heading(self, text):
        self.line(height=14)
        self.line(("B", "M", text, big), height=22)


def font(**changes):
    def apply(cell):
        old = cell.font
        cell.font = Font(name=old.name, size=changes.get("size", old.size), bold=changes.get("bold", old.bold),
                         italic=changes.get("italic", old.italic), color=changes.get("color", old.color),
                         underline=changes.get("underline", old.underline))
    return apply


def place(**changes):
    def apply(cell):
        old = cell.alignment
        cell.alignment = Alignment(horizontal=changes.get("horizontal", old.horizontal),
                                   vertical=changes.get("vertical", old.vertical),
                                   wrap_text=changes.get("wrap_text", old.wrap_text),
                                   shrink_to_fit=changes.get("shrink_to_fit", old.shrink_to_fit),
                                   indent=changes.get("indent", old.indent))
    return apply


def fill(color):
    def apply(cell):
        cell.fill = PatternFill("solid", fgColor=color)
    return apply


def under(cell):
    cell.border = Border(bottom=LINE)


def as_text(cell):
    cell.number_format = "@"


big = font(size=13, bold=True)
soft = font(color=SOFT)
bold = font(bold=True)
right, center = place(horizontal="right"), place(horizontal="center")
wrap = place(wrap_text=True, vertical="top")


def head(cell):
    font(bold=True, color="FFFFFF")(cell)
    fill(DARK)(cell)
    center(cell)


def alignment(path, folder):
    book = Workbook()
    page = Page(book.active, "Shaft alignment")
    sheet = page.sheet

    page.line(("B", "I", '{{T("Title")}}', font(size=20, bold=True)),
              ("J", "M", '{{IMG("/company_logo")}}', right), height=40)
    page.line(("B", "M", "{{FILENAME}} · {{FILEDATETIME}}", soft, lambda cell: setattr(
        cell, "border", Border(bottom=Side(style="medium", color=ACTIVE)))), height=20)
    page.line(height=8)
    page.line(("B", "C", '{{T("Operator")}}', soft), ("D", "G", "{{OPERATOR}}", place(shrink_to_fit=True)),
              ("H", "I", '{{T("Company")}}', soft), ("J", "M", "{{COMPANY}}"), height=16)
    page.line(("B", "C", '{{T("Detectors")}}', soft), ("D", "G", "{{DETECTORSERIALNUMBERS}}", as_text),
              ("H", "I", '{{T("Speed")}}', soft), ("J", "M", "{{RPM}} rpm"), height=16)

    page.heading('{{T("Result")}}')
    page.line(("B", "M", '{{IMG("/machineview")}}', center, place(vertical="center"), fill(PAPER)), height=21, rows=10)
    page.line(height=8)
    page.line(("B", "E", "", head), ("F", "I", "{{V_RESULT1_HEADING}}", head), ("J", "M", "{{V_RESULT2_HEADING}}", head), height=18)
    for name, first, second in (("Vertical", "V_RESULT1", "V_RESULT2"), ("Horizontal", "H_RESULT1", "H_RESULT2")):
        grade = {"V_RESULT1": "GRADING_V1", "V_RESULT2": "GRADING_V2", "H_RESULT1": "GRADING_H1", "H_RESULT2": "GRADING_H2"}
        icon = '{{IMG("/""offset_up""")}}'
        page.line(("B", "E", f'{{{{T("{name}")}}}}', bold, under, place(horizontal="left", indent=1)),
                  ("F", "F", icon, under, center),
                  ("G", "I", f"{{{{{first}}}}}{{{{fill {grade[first]}}}}}", font(size=14, bold=True), center, under),
                  ("J", "J", icon, under, center),
                  ("K", "M", f"{{{{{second}}}}}{{{{fill {grade[second]}}}}}", font(size=14, bold=True), center, under),
                  height=26)

    page.command("if softfoot_available and not iscardan")
    page.heading('{{T("Soft foot")}}')
    page.line(("B", "D", 'F1: {{softfoot("/1")}} {{distunit}}'), ("E", "G", 'F2: {{softfoot("/2")}} {{distunit}}'), height=16)
    page.command("else")
    page.line(("B", "M", '{{T("No soft foot")}}', soft, font(italic=True)), height=16)
    page.command("end")

    page.command("if Couplings > 0")
    page.heading('{{T("Couplings")}}')
    page.command("each Couplings")
    page.line(("B", "B", "{{Couplings.index}}", center, bold, under),
              ("C", "F", '{{CouplingMeasurement("V,Offset," & row0 & ",asleft")}}', under),
              ("G", "G", "{{IMG(Couplings.Icon)}}", under, center),
              ("H", "I", '{{Couplings.Grade}}{{fill Grading("V,Offset," & row0)}}', center, under),
              ("J", "M", "{{Couplings.Method}}", soft, under), height=18)
    page.command("if Couplings.IsAdjusted")
    page.line(("C", "M", '{{T("Adjusted")}} ({{m-caption("/m1")}}, {{m-caption("/m2")}})', font(italic=True, color="FF3600")), height=14)
    page.command("end")
    page.command("end")
    page.command("end")

    page.heading('{{T("Notes")}}')
    page.line(("B", "M", "{{NOTES}}", wrap))

    page.line(height=20)
    page.command("if HasSignature")
    page.line(("I", "M", '{{IMG("/signature")}}', center, under), height=48)
    page.command("end")
    page.line(("I", "M", "{{OPERATOR}}", soft, center), height=14)

    mark = Image(os.path.join(folder, "mark.png"))
    mark.width, mark.height = 16, 16
    sheet.add_image(mark, f"B{page.row}")

    page.command("if tblresultleft > 8")
    page.line(height=1)
    sheet.row_breaks.append(Break(id=page.row - 1))  # a new page begins with this row
    page.command("end")
    page.heading('{{T("Measurements")}}')
    page.line(*((first, last, text, head) for first, last, text in
                (("B", "B", "No."), ("C", "C", "Use"), ("D", "D", "V1"), ("E", "E", "V2"), ("F", "F", "H1"), ("G", "G", "H2"),
                 ("H", "H", "Quality"), ("I", "K", "Method"), ("L", "M", "Time"))), height=18)
    sheet.print_title_rows = f"{page.row}:{page.row}"
    page.command("each tblresultleft")
    page.line(*((column, column, f"{{{{tblresultleft.Column{i}}}}}", center, under) for i, column in enumerate("BCDEFGH", 1)),
              ("I", "K", "{{tblresultleft.Column8}}", center, under), ("L", "M", "{{tblresultleft.Column10}}", center, under),
              height=15)
    page.command("end")

    page = Page(book.create_sheet(), "Photos")  # left out when nothing is written on it
    page.command("if HASPHOTO")
    page.command('include "Components/_Photo.xlsx"')
    page.command("end")
    book.save(path)


def photo(path):
    book = Workbook()
    page = Page(book.active, "Photos")
    page.heading('{{T("Photos")}}')
    page.command("each Photos")
    page.line(("B", "M", "{{Photo(Photos.Path)}}", center, place(vertical="center"), fill(PAPER)), height=30, rows=10)
    page.line(("B", "M", "{{row1}} · {{Truncate(Photos.Path, 24)}}", soft, center), height=18)
    page.command("end")
    book.save(path)


def office(path, folder):
    """What office programs leave in a file when people work on it."""
    book = Workbook()
    sheet = book.active
    sheet["B1"], sheet["C1"] = "short", "{{FILENAME}}"
    sheet["Z1"].font = sheet["B300"].font = sheet["ZZ9"].font = Font(bold=True)  # cells that were emptied again
    sheet.sheet_properties.pageSetUpPr = PageSetupProperties(fitToPage=True)
    sheet.page_setup.scale, sheet.page_setup.orientation = 40, "landscape"
    logo = Image(os.path.join(folder, "mark.png"))
    logo.width, logo.height = 96, 32
    sheet.add_image(logo, "A1")  # reaches into column B
    book.save(path)


def dated(path):
    book = Workbook()
    book.active["B2"] = datetime.date(2026, 3, 7)
    book.save(path)


def main(folder):
    os.makedirs(os.path.join(folder, "Components"), exist_ok=True)
    Picture.new("RGB", (16, 16), "#" + ACTIVE).save(os.path.join(folder, "mark.png"))
    alignment(os.path.join(folder, "alignment.xlsx"), folder)
    office(os.path.join(folder, "office.xlsx"), folder)
    dated(os.path.join(folder, "dated.xlsx"))
    photo(os.path.join(folder, "Components", "_Photo.xlsx"))


main(sys.argv[1])

#!/usr/bin/env python3
"""Prints what an independent reader finds in a workbook, one fact a line: read_workbook.py FILE"""
import sys

from openpyxl import load_workbook

book = load_workbook(sys.argv[1])
properties = book.properties
print(f"title={properties.title} author={properties.creator} keywords={properties.keywords}")
for sheet in book.worksheets:
    print(f"sheet {sheet.title} titles={sheet.print_title_rows} breaks={[brk.id for brk in sheet.row_breaks.brk]} "
          f"footer={sheet.oddFooter.left.text}|{sheet.oddFooter.right.text}")
    for row in sheet.iter_rows():
        for cell in row:
            if cell.value is not None:
                fill = f" fill={cell.fill.fgColor.rgb[2:]}" if cell.fill.patternType == "solid" else ""
                number = f" {cell.number_format}" if cell.number_format != "General" else ""
                print(f"{cell.coordinate} {cell.data_type} {cell.value!r}{number}{fill}")
    for merged in sorted(str(merged) for merged in sheet.merged_cells.ranges):
        print(f"merged {merged}")
    for picture in sheet._images:
        print(f"picture {picture.anchor._from.row + 1}:{picture.anchor._from.col + 1} "
              f"{picture.anchor.ext.cx // 12700}x{picture.anchor.ext.cy // 12700} {picture.format}")

"""The reports on a machine train: one with tiles and pictures for up to two couplings, one with tables for more."""
from contextlib import nullcontext

from house import BIG, BOLD, BOTTOM, CENTER, GRID, IMG, INDENT, LABEL, LINE, RIGHT, SHADED, SOFT, TILE, TOP, WRAP, Cell, T
from shaft import (FOUND, Layout, angle_or_gap_legend, head, offset_and_angle_titles, softfoot_heading, softfoot_row,
                   tag, thermal_feet, thermal_heading, thermal_legend, views)

CELLS = [(plane, kind) for plane in "VH" for kind in ("Offset", "Angle")]
COLUMNS = [(plane, number) for plane in ("Vertical", "Horizontal") for number in (1, 2)]


def call(function, cell, more=""):
    """For the coupling of the current row."""
    return '%s("%s,%s," & row0%s)' % (function, *cell, f' & ",{more}"' if more else "")


def other_day(side):
    return tag(f'OtherDay("{side}," & row0)')


def coupling_tiles(page):
    def row(label, side):
        page.tiles(label + " " + other_day(side), [(5, *(tag(call(function, cell, side)) for function in ("CouplingMeasurement", "GradeText")),
                               tag("fill " + call("Tint", cell, side))) for cell in CELLS],
                   " or ".join(call("GradeText", cell, side) + ' <> ""' for cell in CELLS), BIG, height=22)

    with page.each("TrainTableAsLeft"):
        title = T("Coupling") + " {{TrainTableAsLeft.index}}"
        with page.when('TrainTableAsLeft.CommonMethod <> ""'):
            page.heading(title, T("Method") + ": " + tag("TrainTableAsLeft.CommonMethod"))
            page.otherwise()
            page.heading(title)
        Layout().plane_titles(page)
        page.keep()
        page.row(Cell(4), *(Cell(5, tag(call("ResultHeader", cell)), LABEL, CENTER) for cell in CELLS), height=15)
        page.keep()
        with page.when("TrainTableAsLeft.IsMeasuredAgain"):
            row(T("FirstMeasured"), "first")
            page.keep()
        with page.when("IsAdjusted"):
            row(FOUND, "asfound")
            page.keep()
            with page.when("TrainTableAsLeft.NotFound"):
                page.row(Cell(GRID, T("NotFound"), LABEL), height=15)
                page.keep()
            row(T("AsLeft"), "asleft")
            page.otherwise()
            row(FOUND, "asleft")
        page.keep()
        page.row(Cell(4), *(Cell(5, tag(call("CImg", cell)), CENTER) for cell in CELLS), height=14)
        for column, text in (("Uncertain", "Uncertain"), ("IsOutdated", "Outdated"), ("IsBeforeSoftfoot", "BeforeSoftfoot")):
            with page.when("TrainTableAsLeft." + column):
                page.keep()
                page.row(Cell(GRID, T(text), LABEL), height=15)
    with page.when("IsAdjusted"):  # the symbols show the machines as left, where 0.00 has no sign
        page.keep()
        angle_or_gap_legend(page, "TrainLegend", "TrainGapLegend")
    thermal_legend(page)


def coupling_table(page, table, title, side):
    """The units are in the headings, unless the couplings differ in them."""
    def row(mark, value):
        with page.when(" or ".join(call("GradeText", cell, side) + ' <> ""' for cell in CELLS)):
            tiles(mark, value, True)
            page.otherwise()
            tiles(mark, value, False)

    def tiles(mark, value, has_grades):
        """Without grades a value has the whole height."""
        rows, place = (1, BOTTOM) if has_grades else (2, {})
        values, grades = [], []
        for cell, (plane, number) in zip(CELLS, COLUMNS):
            fill = tag("fill " + call("Tint", cell, side))
            values += [Cell(1, "{{IMG(%s.%sResultIcon%d)}}" % (table, plane, number), CENTER, rows=2),
                       Cell(4, value(cell, plane, number) + fill, TILE, BOLD, place, dict(size=8.5), rows=rows)]
            grades += [Cell(1), Cell(4, tag(call("GradeText", cell, side)) + fill, TILE, TOP, dict(size=7.5))]
        page.row(Cell(1, tag(f"{table}.index") + mark, BOLD, place, rows=rows),
                 Cell(3, tag(f"{table}.Method") + ("" if has_grades else " " + other_day(side)), LABEL, place or WRAP, rows=rows),
                 *values, height=14)
        page.row(Cell(1), Cell(3, other_day(side), LABEL, TOP), *grades, height=11)
        page.gap(2)

    def rows(headings, value):
        with page.table():
            page.heading(title)
            Layout().plane_titles(page)
            page.row(Cell(4, T("Coupling")), *(part for text in headings for part in (Cell(1), Cell(4, text, CENTER))),
                     height=15, style=LABEL)
            shown = page.when(f"{table}.IsMeasuredAgain") if side == "first" else nullcontext()
            with page.each(table), shown, page.when(f"{table}.Uncertain"):
                row("!", value)
                page.otherwise()
                row("", value)

    with page.when("SameHeadings"):
        rows([tag('ResultHeader("%s,%s,0")' % cell) for cell in CELLS],
             lambda cell, plane, number: tag(call("CouplingMeasurement", cell, side)))
        page.otherwise()
        rows([T(key) for key in ("OffsetOrA", "AngleOrB") * 2],
             lambda cell, plane, number: tag(f"{table}.{plane}Result{number}"))


def coupling_tables(page):
    with page.when("IsMeasuredAgain"):
        coupling_table(page, "TrainTableFirst", T("FirstMeasured"), "first")
    with page.when("IsAdjusted"):
        coupling_table(page, "TrainTable", FOUND, "asfound")
        coupling_table(page, "TrainTableAsLeft", T("AsLeft"), "asleft")
        with page.when("HasUncertain"):
            page.keep()
            page.row(Cell(GRID, "! " + T("Uncertain"), LABEL), height=15)
        with page.when("HasNotFound"):
            page.keep()
            page.row(Cell(GRID, "--- " + T("NotFound"), LABEL), height=15)
        page.otherwise()
        coupling_table(page, "TrainTableAsLeft", FOUND, "asleft")
    for couplings, text in (("OutdatedCouplings", "Outdated"), ("CouplingsBeforeSoftfoot", "BeforeSoftfoot")):
        with page.when(couplings + ' <> ""'):
            page.keep()
            page.row(Cell(GRID, T("Coupling") + " " + tag(couplings) + ": " + T(text), LABEL), height=15)
    thermal_legend(page)


def graphs(page):
    for title, image in (("FromTheSide", "vertical_graph"), ("FromAbove", "horizontal_graph")):
        with page.together():
            page.heading(T(title))
            page.picture(IMG(image), 200)


def feet(page):
    def row(value):
        page.row(Cell(3, tag("FootTable.FootLabel"), BOLD), Cell(9, tag("FootTable.MachineName"), SOFT, WRAP),
                 *(Cell(6, value(plane), RIGHT) for plane in ("Vertical", "Horizontal")), height=15, style=LINE)

    with page.table():
        page.heading(T("Feet"))
        page.row(Cell(12), *(Cell(6, T(plane) + " ({{distunit}})", RIGHT) for plane in ("Vertical", "Horizontal")), height=15,
                 style=LABEL | LINE)
        with page.each("FootTable"), page.when("FootTable.IsLocked"):
            row(lambda _: T("Locked"))
            page.otherwise()
            row(lambda plane: tag(f"FootTable.{plane}Result"))
        page.row(Cell(GRID, T("FeetLegend"), LABEL, WRAP), height=15)


def softfoot(page):
    with page.each("Machines"), page.when("Machines.HasSoftfoot"):
        name = T("SoftfootMachine") + " {{Machines.Label}}"
        softfoot_heading(page, T("Softfoot") + ": " + name, "Machines.SoftfootTime", '{{IMG("/msoft_" & Machines.MachineIndex)}}', 110)
        page.keep()
        softfoot_row(page, name, [tag("Machines.Softfoot" + n) for n in ("First", "Second", "Third", "Fourth")])


def tolerances(page):
    column = lambda name: tag("ToleranceTable." + name)
    with page.table():
        page.heading(T("Tolerances"))
        page.row(Cell(3, T("Coupling")), Cell(5, T("Table")), Cell(3, T("SpeedRpm"), RIGHT), Cell(1), Cell(4, T("Below")),
                 *(Cell(4, title, RIGHT) for title in offset_and_angle_titles()), height=15, style=LABEL | LINE)
        with page.each("ToleranceTable"):
            page.row(Cell(3, column("Coupling"), BOLD), Cell(5, column("Name"), SOFT, WRAP), Cell(3, column("RPM"), RIGHT), Cell(1),
                     Cell(4, column("Level"), SOFT), Cell(4, column("Offset"), RIGHT), Cell(4, column("Angle"), RIGHT), height=16,
                     style=LINE)


def thermal(page):
    with page.when("IsThermalEnabled"), page.table():
        thermal_heading(page)
        columns = [f"ThermalTable.{plane}{kind}" for plane in ("Vertical", "Horizontal") for kind in ("Offset", "Angle")]
        with page.each("ThermalTable"), page.when(" or ".join(f'{column} <> "---"' for column in columns)):
            page.row(Cell(4, T("Coupling") + " {{ThermalTable.CouplingIndex}}", SOFT),
                     *(Cell(5, tag(column), CENTER) for column in columns), height=16, style=LINE)
        thermal_feet(page)


def distances(page):
    with page.table():
        page.heading(T("Distances"))
        with page.each("DistanceTable"), page.when('DistanceTable.Column2 = T("Name")'):
            page.row(Cell(12, tag("DistanceTable.Column3"), BOLD, INDENT, WRAP), height=17, style=SHADED)
            page.keep()
            page.otherwise()
            page.row(Cell(8, tag("DistanceTable.Column2"), SOFT, INDENT), Cell(4, tag("DistanceTable.Column3"), RIGHT, INDENT),
                     height=15, style=LINE)


def limits_and_targets(page):
    tolerances(page)
    thermal(page)


def short(book):
    page = book.page("Train")
    head(page, "TrainTitle")
    coupling_tiles(page)
    views(page, "FromTheSide", "FromAbove", ("vertical_result", "horizontal_result"))
    feet(page)
    graphs(page)
    limits_and_targets(page)
    softfoot(page)
    distances(page)
    page.closing()


def long(book):
    page = book.page("Train")
    head(page, "TrainTitle")
    coupling_tables(page)
    feet(page)
    graphs(page)
    limits_and_targets(page)
    softfoot(page)
    distances(page)
    page.closing()


TEMPLATES = {
    "Train-ShaftReport_Full-default": short,
    "Train-ShaftReport_Full-default-many": long,
}

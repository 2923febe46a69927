"""The reports of the values program."""
from itertools import product

from house import BOLD, BOTTOM, GRID, LABEL, LINE, LINE_ABOVE, RIGHT, SOFT, WIDTH, WRAP, Cell, T

STATISTIC = "StatisticResultTable"
GRAPH_HEIGHT = WIDTH * 320 / 1020


def devices(page):
    with page.when("hasLaser"):
        device_table(page, ("ElapsedCalibrationTime", "SinceCalibration"))
        page.otherwise()
        device_table(page)


def device_table(page, *more):
    columns = [("DeviceName", "Device"), ("SerialNumber", "SerialNumber"), *more]
    spans = [10, 6, 6] if more else [10, 12]
    with page.table():
        page.heading(T("Devices"))
        page.row(Cell(2, T("Slot")), *(Cell(span, T(key)) for span, (_, key) in zip(spans, columns)), style=LABEL | LINE)
        with page.each("DEVICETABLE"), page.when('DEVICETABLE.SerialNumber <> ""'):  # an empty slot has none
            page.row(Cell(2, "{{DEVICETABLE.SlotName}}", BOLD),
                     *(Cell(span, "{{DEVICETABLE.%s}}" % name, WRAP) for span, (name, _) in zip(spans, columns)), style=LINE)


def for_each_device_mix(page, write):
    """Calls write with the columns of each combination of devices, so that no column stays empty."""
    for detector, level, laser in product((True, False), repeat=3):
        columns = [("V", "distanceunit"), ("H", "distanceunit"), ("Incl", "angleunit")] * detector
        columns += [("TiltX", "tiltunit")] * (level or laser) + [("TiltY", "tiltunit"), ("TiltZ", "tiltunit")] * laser
        columns += [("IncZX", "angleunit"), ("IncZY", "angleunit")] * level
        if columns:
            flags = {"hasDetector": detector, "hasLevel": level, "hasLaser": laser}
            with page.when(" and ".join(name if is_set else "not " + name for name, is_set in flags.items())):
                # Up to eight columns share what the number and the slot leave.
                edges = [round(20 * i / max(len(columns), 3)) for i in range(len(columns) + 1)]
                write([(right - left, *column) for left, right, column in zip(edges, edges[1:], columns)])


def readings(page):
    def header(columns):
        page.row(Cell(2, T("Number"), LABEL), Cell(2, T("Slot"), LABEL),
                 *(Cell(span, T(name), BOLD, RIGHT) for span, name, _ in columns), height=15)
        page.row(Cell(4), *(Cell(span, "{{%s}}" % unit, LABEL, RIGHT) for span, _, unit in columns), height=14)

    def rows(columns):
        def row(style):
            values = [Cell(span, "{{SAVEDVALUETABLE.%s}}" % name, RIGHT) for span, name, _ in columns]
            rest = GRID - 4 - sum(cell.span for cell in values)
            page.row(Cell(2, "{{SAVEDVALUETABLE.IndexLabel}}", BOLD), Cell(2, "{{SAVEDVALUETABLE.Label}}", SOFT), *values,
                     *([Cell(rest)] if rest else []), height=16, style=style)

        with page.each("SAVEDVALUETABLE"):
            with page.when("SAVEDVALUETABLE.FirstRowForIndex"):
                row(LINE_ABOVE)
                page.otherwise()
                with page.when('SAVEDVALUETABLE.Label <> ""'):
                    page.keep()  # the lines of a value stay together
                    row(None)
            with page.when('SAVEDVALUETABLE.Comment <> ""'):
                page.keep()
                page.row(Cell(2), Cell(GRID - 2, "{{SAVEDVALUETABLE.Comment}}", SOFT, WRAP), height=None)
                page.gap(3)

    page.heading(T("Readings"))
    with page.table():
        with page.repeated():
            for_each_device_mix(page, header)
        for_each_device_mix(page, rows)
        with page.when("hasDetector"):
            page.row(Cell(GRID, T("ValuesLegend"), LABEL, LINE_ABOVE), height=16)
            page.otherwise()
            page.row(Cell(GRID, None, LINE_ABOVE), height=1)


def slot_heading(page):
    page.heading("%s {{%s.Label}}" % (T("Slot"), STATISTIC),
                 "{{%s.DeviceType}}  {{%s.SerialNumber}}" % (STATISTIC, STATISTIC))


def for_each_slot(page, write_above_graph):
    """A section for each slot that has a device. A level has a second graph for its inclinometers."""
    def graph(image_type):
        page.picture('{{IMG("/%s" & %s.Index)}}' % (image_type, STATISTIC), GRAPH_HEIGHT)

    def section(image_type):
        with page.together():
            slot_heading(page)
            write_above_graph(page)
            graph(image_type)

    with page.each(STATISTIC), page.when(f'{STATISTIC}.Header_Col1 <> ""'), page.when(f"{STATISTIC}.IsLevel"):
        section("level_graph")
        graph("incl_graph")
        page.otherwise()
        section("graph")


def statistics(page):
    def values(name, *styles):
        return [Cell(5, "{{%s.%s_Col%d}}" % (STATISTIC, name, column), RIGHT, *styles) for column in (1, 2, 3)]

    page.row(Cell(9, "%s: {{%s.NumberOfPoints}}" % (T("NumberOfValues"), STATISTIC), BOTTOM), *values("Header", WRAP),
             height=26, style=LABEL | LINE)
    for name in ("Min", "Max", "Average", "StdDev"):
        page.row(Cell(9, T(name), SOFT), *values(name), height=16, style=LINE)
    page.gap(6)


def first_page(book):
    page = book.page("Values")
    page.head("ValuesTitle")
    with page.when("numberOfSlots = 0"):
        page.heading(T("Readings"))
        page.row(Cell(GRID, T("NoReadings"), SOFT))
        page.closing()
    return page


def default(book):
    page = first_page(book)
    with page.when("numberOfSlots > 0"):
        devices(page)
        readings(page)
        page.notes_and_signature()
    page = book.page("Graphs")
    with page.when("numberOfSlots > 0"):
        with page.when("DATATABLE > 1"):  # a single value has no graphs
            for_each_slot(page, lambda _: None)
        page.photos()


def statistic(book):
    page = first_page(book)
    with page.when("numberOfSlots > 0"):
        devices(page)
        with page.when("hasDetector"):
            page.row(Cell(GRID, T("ValuesLegend"), LABEL), height=16)
        for_each_slot(page, statistics)
        with page.table():
            page.heading(T("Comments"))
            with page.each("COMMENTTABLE"):
                page.gap(3)
                page.row(Cell(2, "{{COMMENTTABLE.Index}}", BOLD, dict(vertical="top")),
                         Cell(GRID - 2, "{{COMMENTTABLE.Comment}}", WRAP), height=None)
        page.closing()


TEMPLATES = {
    "Values-ValuesReport_Readings-default": default,
    "Values-ValuesReport_Statistics-advanced-statistic": statistic,
}

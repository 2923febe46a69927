"""The reports of the shaft program on two machines: horizontal, cardan and vertical. train.py uses some of the pieces."""
from house import (BIG, BOLD, BOTTOM, CENTER, GRID, IMG, INDENT, LABEL, LINE, RIGHT, SHADED, SOFT, TEXT, WHITE,
                   WIDTH, WRAP, Cell, Side, T)

PICTURE_HEIGHT = WIDTH / 4  # of a picture that is half a page wide
LEFT_HALF = dict(left=Side("thick", WHITE))
RIGHT_HALF = dict(right=Side("thick", WHITE))


def tag(text):
    return "{{%s}}" % text


def head(page, title):
    page.head(title, ("Devices", "DETECTORSERIALNUMBERS"))


class Layout:
    """The columns of a result: two planes, each with the given results (1: offset, 2: angle)."""

    def __init__(self, planes=("Vertical", "Horizontal"), numbers=(1, 2)):
        self.planes, self.numbers = planes, numbers
        self.columns = [(plane, number) for plane in "VH" for number in numbers]
        self.span = 20 // len(self.columns)

    def plane_titles(self, page):
        page.row(Cell(4), *(Cell(10, T(plane), BOLD, CENTER) for plane in self.planes), height=16)

    def cells(self, text, *styles):
        return [Cell(self.span, text(plane, number), *styles) for plane, number in self.columns]


def result_heading(plane, number):
    return tag(f"{plane}_RESULT{number}_HEADING")


FOUND = tag("FoundTitle")  # "As found", or "Measured" once it was measured again before the adjustment


def tiles(page, layout, label, suffix=""):
    grade = lambda p, n: '%s-text("/r%s%s")' % ("offset" if n == 1 else "angle", p.lower(), suffix.lower())
    page.tiles(label + " " + tag(f'OtherDay("{suffix[1:]},0")'),
               [(layout.span, tag(f"{p}_RESULT{n}{suffix}"), tag(grade(p, n)), tag(f"fill TINT_{p}{n}{suffix}"))
                for p, n in layout.columns],
               " or ".join(f'{grade(p, n)} <> ""' for p, n in layout.columns), BIG, height=23)


def limits(page, layout):
    """Both results of a spacer shaft are angles. A gap has no limit of its own."""
    def row(kinds):
        page.row(Cell(4, T("Tolerance"), LABEL), *layout.cells(lambda p, n: tag(f'tolerance("/{kinds[n - 1]}")'), LABEL, CENTER), height=14)

    with page.when('tolerance("/a") <> "---" and not SHOWGAP'), page.when("isspacer"):
        row("aa")
        page.otherwise()
        row("oa")


def result(page, layout):
    page.heading(T("Result"))
    layout.plane_titles(page)
    page.row(Cell(4), *layout.cells(result_heading, LABEL, CENTER), height=15)
    with page.when("IsMeasuredAgain"):
        tiles(page, layout, T("FirstMeasured"), "_FIRST")
    with page.when("IsAdjusted"):
        tiles(page, layout, FOUND, "_ASFOUND")
        with page.when("HasNotFound"):
            page.row(Cell(GRID, T("NotFound"), LABEL), height=15)
        tiles(page, layout, T("AsLeft"))
        page.otherwise()
        tiles(page, layout, FOUND)
    with page.when("IsOutdated"):
        page.row(Cell(GRID, T("Outdated"), LABEL), height=15)
    with page.when("IsBeforeSoftfoot"):
        page.row(Cell(GRID, T("BeforeSoftfoot"), LABEL), height=15)
    limits(page, layout)
    icon = lambda p, n: IMG(p.lower() + ("_offset" if n == 1 else "_angle_or_gap"))
    # They show which way the machines stand as found. Once adjusted, all would look the same.
    with page.when("not IsAdjusted"):
        page.row(Cell(4), *layout.cells(icon, CENTER), height=20)


def signs(page, layout):
    def line(key):
        page.row(Cell(GRID, T(key), LABEL), height=13)

    page.gap(3)
    if 1 in layout.numbers:
        with page.when("not isspacer"):
            line("OffsetLegend")
    with page.when("SHOWGAP"):
        line("GapLegend")
        page.otherwise()
        with page.when("isspacer"):
            line("SpacerLegend")
            page.otherwise()
            line("AngleLegend")


def angle_or_gap_legend(page, angle, gap):
    with page.when("SHOWGAP"):
        page.row(Cell(GRID, T(gap), LABEL), height=15)
        page.otherwise()
        page.row(Cell(GRID, T(angle), LABEL), height=15)


def thermal_legend(page):
    with page.when("IsThermalEnabled"):
        page.keep()
        page.row(Cell(GRID, T("ThermalLegend"), LABEL), height=13)


def views(page, left, right, images=("v_result", "h_result")):
    """Without values as left the machines would be drawn in line."""
    with page.when("IsAdjusted"):
        with page.when("HasResult"):
            titled_views(page, T("AsLeft"), left, right, images)
        page.otherwise()
        titled_views(page, FOUND, left, right, images)


def titled_views(page, title, left, right, images):
    with page.together():
        page.heading(title)
        page.row(Cell(12, T(left), LABEL), Cell(12, T(right), LABEL), height=14)
        page.row(*(Cell(12, IMG(image), CENTER) for image in images), height=PICTURE_HEIGHT)


def feet(page):
    """Below the two views. The stationary machine is left out while it has no values."""
    def row(value):
        label = tag("FootTable.FootLabel")
        page.row(Cell(6, label, SOFT, INDENT), Cell(6, value("Vertical"), BOLD, RIGHT, INDENT, RIGHT_HALF),
                 Cell(6, label, SOFT, INDENT, LEFT_HALF), Cell(6, value("Horizontal"), BOLD, RIGHT, INDENT), height=15, style=SHADED)

    with page.when("hasFeet"), page.table():
        title = T("Feet") + " ({{distunit}})"
        page.row(Cell(12, title, RIGHT_HALF), Cell(12, title, LEFT_HALF), height=16, style=SHADED | LABEL | INDENT)
        with page.each("FootTable"), page.when('FootTable.MachineIndex = 1 or FootTable.VerticalResult <> "---"'):
            with page.when("FootTable.IsLocked"):
                row(lambda _: T("Locked"))
                page.otherwise()
                row(lambda plane: tag(f"FootTable.{plane}Result"))
        page.row(Cell(GRID, T("PairFeetLegend"), LABEL), height=15)


def softfoot_row(page, name, values):
    page.row(Cell(8, name, BOLD, WRAP), *(Cell(4, value, BOLD, RIGHT) for value in values), height=17, style=LINE)


def softfoot_heading(page, title, time, image, height):
    """The picture has the numbers of the feet."""
    page.heading(title, tag(time))
    page.picture(image, height)
    page.keep()
    page.row(Cell(8, T("SoftfootNote")), *(Cell(4, T("Foot") + f" {n}" + " ({{distunit}})", RIGHT) for n in range(1, 5)), height=15, style=LABEL | LINE)


def softfoot(page):
    """The indices of the softfoot function are positions in the picture, where a mirrored setup is turned half round."""

    def rows(left, right):
        for which, indices in (("m1", left), ("m2", right)):
            with page.when(f'softfoot("/{indices[0]}") <> "---"'):
                page.keep()
                name = tag(f'm-caption("/{which}")') + "  " + tag(f'Truncate(m-name("/{which}"), 30)')
                softfoot_row(page, name, [tag(f'softfoot("/{i}")') for i in indices])

    with page.when("softfoot_available"):
        softfoot_heading(page, T("Softfoot"), "softfoot_time", IMG("softfootview"), 140)
        with page.when('m-caption("/m1") = "S"'):
            rows((5, 6, 7, 8), (1, 2, 3, 4))
            page.otherwise()
            rows((7, 8, 5, 6), (3, 4, 1, 2))


def machines(page, *more):
    def table(*keys):
        facts = [(T(key), tag('Truncate(m-name("/%s"), 40)' % m)) for key, m in zip(keys, ("m1", "m2"))]
        facts += [(T("Coupling"), tag("CouplingName")), (T("SpeedRpm"), tag("RPM")), *more]
        with page.together():
            page.heading(T("Machines"))
            for i, (label, value) in enumerate(facts):
                page.row(Cell(14, IMG("machineview"), CENTER, rows=len(facts)) if i == 0 else Cell(14), Cell(1),
                         Cell(4, label, SOFT, LINE), Cell(5, value, RIGHT, TEXT if i < 3 else {}, LINE, WRAP), height=150 / len(facts))

    with page.when('m-caption("/m1") = "S"'):
        table("Stationary", "Movable")
        page.otherwise()
        table("Movable", "Stationary")


def distances(page):
    with page.table():
        page.heading(T("Distances"))
        with page.each("tbldist"):
            page.row(Cell(8, tag("tbldist.Column1"), SOFT), Cell(4, tag("tbldist.Column2"), RIGHT), height=16, style=LINE)
        with page.when('dia <> "---"'):
            page.row(Cell(8, T("Diameter") + " ({{disttableunit}})", SOFT), Cell(4, tag("dia"), RIGHT), height=16, style=LINE)


def offset_and_angle_titles():
    return [T("Offset") + " ({{distunit}})", T("Angle") + " ({{angleunit}})"]


def tolerances(page):
    with page.when('tolerance("/a") <> "---" or tolerance("/o") <> "---"'), page.table():
        page.heading(T("Tolerances"), tag("TOLERANCE_NAME"))
        page.row(Cell(8, T("Below")), *(Cell(8, title, RIGHT) for title in offset_and_angle_titles()), height=15, style=LABEL | LINE)
        with page.each("tbltolerance"):
            page.row(Cell(8, tag("tbltolerance.Column1"), SOFT), *(Cell(8, tag(f"tbltolerance.Column{c}"), RIGHT) for c in (2, 3)),
                     height=16, style=LINE)


def thermal_heading(page):
    page.heading(T("Thermal"), T("ThermalNote"))
    Layout().plane_titles(page)
    page.keep()
    page.row(Cell(4), *(Cell(5, title, CENTER) for title in offset_and_angle_titles() * 2), height=15, style=LABEL | LINE)
    page.keep()


def thermal_feet(page):
    with page.when("HasThermalOnFeet"), page.each("thermalfeettable"):
        column = lambda c: tag(f"thermalfeettable.Column{c}")
        page.row(Cell(4, column(1) + column(2), SOFT), Cell(5, column(4), CENTER), Cell(5), Cell(5, column(3), CENTER), Cell(5),
                 height=16, style=LINE)


def thermal(page):
    def coupling():
        thermal_heading(page)
        page.row(Cell(4, T("Coupling"), SOFT), *(Cell(5, tag('tcomp("/%s")' % v), CENTER) for v in ("vo", "va", "ho", "ha")),
                 height=16, style=LINE)

    with page.when("IsThermalEnabled"), page.when("HasThermalOnFeet"):
        with page.table():
            coupling()
            thermal_feet(page)
        page.otherwise()
        coupling()


def measurements(page, layout, side, title):
    table, average = "tblresult" + side, "average" + side
    spans = [2, 3, 2, 3] if len(layout.columns) == 4 else [5, 5]
    offsets = ["VH".index(plane) * 2 + number - 1 for plane, number in layout.columns]
    values = lambda name, first: [Cell(span, tag(f"{name}.Column{first + i}"), CENTER) for span, i in zip(spans, offsets)]
    column = lambda c: tag(f"{table}.Column{c}")
    with page.when(f"rows{side} > 0"), page.table():
        page.heading(title)
        page.row(Cell(3), *(Cell(5, T(plane), BOLD, CENTER) for plane in layout.planes), height=15)
        page.row(Cell(3, T("Number")),
                 *(Cell(span, result_heading(p, n), CENTER, WRAP) for span, (p, n) in zip(spans, layout.columns)),
                 Cell(2, T("Quality"), CENTER), Cell(3, T("Method")), Cell(2, T("Points"), CENTER), Cell(4, T("Time"), RIGHT),
                 height=None, style=LABEL | LINE | BOTTOM)
        with page.each(table):
            page.row(Cell(3, column(1) + "  " + column(2), BOLD), *values(table, 3), Cell(2, column(7), CENTER), Cell(3, column(8)),
                     Cell(2, column(9), CENTER), Cell(4, column(10), RIGHT, dict(size=8)), height=16, style=LINE)
        with page.when(f"hasaverage{side}"), page.each(average):
            page.row(Cell(3, T("Average"), SOFT), *values(average, 1), Cell(2, tag(f"{average}.Column5"), CENTER), Cell(9), height=16,
                     style=SHADED)
            page.row(Cell(3, T("PeakToPeak"), SOFT), *values(average, 6), Cell(11), height=16, style=SHADED)
        with page.when(f'legend{side} <> ""'):
            page.row(Cell(GRID, tag("legend" + side), LABEL), height=15)


def details(page, layout):
    measurements(page, layout, "found", tag("FoundTableTitle"))
    with page.when("IsAdjusted"):
        measurements(page, layout, "left", T("MeasurementsAsLeft"))
    tolerances(page)
    thermal(page)
    distances(page)
    page.closing()


def with_feet(title, layout):
    def write(book):
        page = book.page("Alignment")
        head(page, title)
        result(page, layout)
        signs(page, layout)
        thermal_legend(page)
        views(page, "FromTheSide", "FromAbove")
        feet(page)
        machines(page)
        softfoot(page)
        details(page, layout)

    return write


def vertical(book):
    layout = Layout(planes=("TwelveSix", "NineThree"))
    page = book.page("Alignment")
    head(page, "VerticalTitle")
    result(page, layout)
    angle_or_gap_legend(page, "VerticalLegend", "VerticalGapLegend")
    thermal_legend(page)
    views(page, "TwelveSix", "NineThree")
    with page.when("HasShims"):
        with page.when("IsShimmed"):
            page.heading(T("Shims"), T("ShimsPutIn"))
            page.otherwise()
            page.heading(T("Shims"), T("ShimsNote"))
        page.picture(IMG("shimsview"), 140)
        page.keep()
        with page.table():
            page.row(Cell(6), Cell(6, T("Bolt"), LINE), Cell(6, T("AddShims") + " ({{distunit}})", RIGHT, LINE), height=15, style=LABEL)
            with page.each("tblshims"):
                page.row(Cell(6), Cell(6, tag("tblshims.Column1"), SOFT, LINE),
                         Cell(6, tag("tblshims.Column3"), BOLD, RIGHT, LINE), height=16)
    machines(page, (T("Bolts"), tag("bolts")), (T("BoltCircle"), "{{boltcircdia}} {{disttableunit}}"))
    details(page, layout)


TEMPLATES = {
    "Shaft-ShaftReport_Full-default": with_feet("ShaftTitle", Layout()),
    "DetachedCardan-ShaftReport_Full-default": with_feet("CardanTitle", Layout(numbers=(2,))),
    "Vertical-ShaftReport_Full-default": vertical,
}

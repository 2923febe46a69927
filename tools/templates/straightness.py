"""The reports of the straightness and the bore center program."""

from house import BIG, BOLD, CENTER, GRID, IMG, LABEL, LINE, LINE_ABOVE, RIGHT, SOFT, TILE, WRAP, Cell, T

GRAPH_HEIGHT = 150  # leaves room for a signature
BELOW_TILE = dict(indent=9)  # right-aligned figures below the middle of a tile
WITHIN, OUTSIDE = dict(fill="B7ED62"), dict(fill="FBB69E")


def summary(page):
    def row(label, v, h, *styles):
        page.row(Cell(6, label, SOFT), *(Cell(9, value, RIGHT, BELOW_TILE, *styles) for value in (v, h)), height=16, style=LINE)

    page.heading(T("Result"), "{{REFERENCEMODE}}")
    with page.when('INCOMPLETE <> ""'):
        page.row(Cell(GRID, "{{INCOMPLETE}}", BOLD))
    page.row(Cell(6), *(Cell(9, T(key) + " ({{detectorvalueunit}})", CENTER) for key in ("Vertical", "Horizontal")), height=16,
             style=LABEL)
    with page.when('VMAX <> "---" or HMAX <> "---"'):
        page.tiles(T("StraightnessTolerance"), [(9, *("{{%s%s}}" % (plane, name) for name in ("VERDICT", "OUTSIDE")),
                                                 "{{fill TINT_%s}}" % plane) for plane in "VH"], "PointTable > 0", BIG, height=23)
    with page.each("StatTable"):
        row("{{StatTable.Name}}", "{{StatTable.V}}", "{{StatTable.H}}", BOLD)
    for key, image in (("Vertical", "Vgraph"), ("Horizontal", "Hgraph")):
        with page.together():
            page.heading(T(key), T("StraightnessDistance") + " ({{distanceunit}})")
            page.picture(IMG(image), GRAPH_HEIGHT)


def devices(page):
    def row(slot, device, serial, last=None):
        page.row(Cell(4, slot, BOLD), Cell(8, device), Cell(4, serial), Cell(8, last, SOFT, RIGHT), height=16, style=LINE)

    page.heading(T("Devices"))
    row("{{DETECTORSLOTNAME}}", "{{DETECTORTYPE}}", "{{MSERIALNUMBER}}")
    laser = ("{{LASERSLOTNAME}}", "{{LASERTYPE}}", "{{LASERSERIALNUMBER}}")
    with page.when("hasLaser"):
        row(*laser, T("SinceCalibration") + ": {{ELASPSEDCALIBRATIONTIME}}")
        page.otherwise()
        with page.when('LASERTYPE <> "---"'):
            row(*laser)


def for_each_judgement(page, direction, write):
    """Calls write with the cell of each judgement that the value of the direction can have."""
    with page.when(f'PointTable.HasTolerance{direction} and PointTable.{direction} <> "---"'):
        with page.when(f"PointTable.Status{direction}"):
            write(Cell(3, T("StraightnessWithin"), TILE, WITHIN, dict(size=8.5)))
            page.otherwise()
            write(Cell(3, T("StraightnessOutside"), TILE, OUTSIDE, BOLD, dict(size=8.5)))
        page.otherwise()
        write(Cell(3))


def points(page, heading, has_names):
    def cells(number, name, distance, v, v_judgement, h, h_judgement, reference):
        first = [Cell(1, number, BOLD), Cell(6, name, WRAP), Cell(3, distance, RIGHT)] if has_names else [
            Cell(2, number, BOLD), Cell(4, distance, RIGHT)]
        span, indent = 3 if has_names else 5, dict(indent=1)
        return [*first, Cell(span, v, RIGHT, indent), v_judgement, Cell(span, h, RIGHT, indent), h_judgement,
                Cell(2, reference, RIGHT)]

    def row(v_judgement, h_judgement, reference):
        tag = "{{PointTable.%s}}"
        page.row(*cells(tag % "Index", tag % "Name", tag % "Distance", tag % "V", v_judgement, tag % "H", h_judgement,
                        reference), height=18, style=LINE_ABOVE)

    def rows(v_judgement, h_judgement):
        with page.when("PointTable.IsReference"):
            row(v_judgement, h_judgement, T("StraightnessRef"))
            page.otherwise()
            row(v_judgement, h_judgement, None)

    page.heading(T(heading), "{{REFERENCEMODE}}")
    with page.table():
        with page.repeated():
            unit = " ({{detectorvalueunit}})"
            page.row(*cells(T("Number"), T("Name"), T("StraightnessDistance") + " ({{distanceunit}})", T("V") + unit, Cell(3),
                            T("H") + unit, Cell(3), None), style=LABEL)
        with page.each("PointTable"):
            for_each_judgement(page, "V", lambda v: for_each_judgement(page, "H", lambda h: rows(v, h)))
        page.row(Cell(GRID, T("StraightnessLegend"), LABEL, LINE_ABOVE), height=22)


def report(title, heading, has_names):
    def write(book):
        page = book.page("Result")
        page.head(title, ("StraightnessTolerance", "TOLERANCE_NAME"))
        with page.when("PointTable = 0"):
            page.heading(T("Result"))
            page.row(Cell(GRID, T("NoReadings"), SOFT))
            page.closing()
            page.otherwise()
            summary(page)

        page = book.page("Points")
        with page.when("PointTable > 0"):
            devices(page)
            points(page, heading, has_names)
            page.notes_and_signature()

        page = book.page("Photos")
        with page.when("PointTable > 0"):
            page.photos()

    return write


TEMPLATES = {
    "Straightness-StraightnessReport_Full-default": report("StraightnessTitle", "Points", has_names=False),
    "BoreCenter-StraightnessReport_Full-default": report("BoreCenterTitle", "StraightnessBores", has_names=True),
}

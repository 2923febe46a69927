"""The report of the belt program."""
from house import BIG, BOLD, CENTER, GRID, IMG, INDENT, LABEL, LINE, RIGHT, SHADED, SOFT, TEXT, WIDTH, WRAP, Cell, T
from shaft import LEFT_HALF, RIGHT_HALF, tag


def result(page):
    def tiles(label, suffix, v, h, offset):
        """An offset has no grade."""
        grade = lambda plane: tag(f'angle-text{suffix}("/r{plane.lower()}")')
        cells = [(7, value, grade(plane), tag(f"fill TINT_{plane}{suffix}")) for plane, value in (("V", v), ("H", h))]
        page.tiles(T(label) + " " + tag("OtherDay" + suffix), [*cells, (7, offset, "", "")], 'Tolerance <> "---"', BIG, height=26)

    page.heading(T("Result"))
    units = [("BeltVerticalAngle", "angleunit"), ("BeltHorizontalAngle", "angleunit"), ("Offset", "distunit")]
    page.row(Cell(3), *(Cell(7, f"{T(key)} ({tag(unit)})", CENTER) for key, unit in units), style=LABEL, height=16)
    # The directions of positive values, whatever was measured.
    icons = [IMG(icon) for icon in ("v_pulvo_angle", "h_pulvo_angle", "pulvo_offset")]
    page.row(Cell(3), *(cell for icon in icons for cell in (Cell(3, T("PlusIs"), LABEL, RIGHT, TEXT), Cell(4, icon))), height=20)
    page.gap(2)
    now = [tag('angle("/rv")'), tag('angle("/rh")'), tag('offset("/rh")')]
    with page.when('offset-found <> "---"'):
        tiles("AsFound", "_FOUND", tag('angle-found("/rv")'), tag('angle-found("/rh")'), tag("offset-found"))
        tiles("AsLeft", "", *now)
        page.otherwise()
        tiles("Measured", "", *now)
    with page.when('Tolerance <> "---"'):
        page.row(Cell(3, T("Tolerance"), LABEL), *(Cell(7, text, LABEL, CENTER) for text in (tag("Tolerance"), tag("Tolerance"), None)),
                 height=14)
    with page.together():
        page.gap(6)
        page.row(Cell(12, T("FromTheSide"), LABEL), Cell(12, T("FromAbove"), LABEL), height=14)
        page.row(Cell(12, IMG("v_result"), CENTER), Cell(12, IMG("h_result"), CENTER), height=WIDTH * 3 / 8)


def feet(page):
    with page.when('distance <> "---"'):
        title = T("Feet") + " ({{distunit}})"
        page.row(Cell(12, title, RIGHT_HALF), Cell(12, title, LEFT_HALF), height=16, style=SHADED | LABEL | INDENT)
        for foot in (1, 2):
            value = lambda plane: tag(f'foot_adjustment("/r{plane}/{foot}")')
            page.row(Cell(6, f"F{foot}", SOFT, INDENT), Cell(6, value("v"), BOLD, RIGHT, INDENT, RIGHT_HALF),
                     Cell(6, f"F{foot}", SOFT, INDENT, LEFT_HALF), Cell(6, value("h"), BOLD, RIGHT, INDENT), height=15, style=SHADED)
        page.row(Cell(GRID, T("BeltFeetLegend"), LABEL, WRAP), height=26)


def drive(page):
    """What was not entered is left out. All of it is on one page."""
    def row(*cells):
        page.row(*cells, style=LINE)
        page.keep()

    def sheaves(label, name, unit):
        with page.when(f'{name}("/m1") <> "---" or {name}("/m2") <> "---"'):
            row(Cell(12, f"{T(label)} ({tag(unit)})", SOFT), *(Cell(6, tag(f'{name}("/m{n}")'), RIGHT) for n in (1, 2)))

    def single(label, name):
        with page.when(f'{name} <> "---"'):
            row(Cell(12, label, SOFT), Cell(12, tag(name), RIGHT))

    def columns(*keys):
        row(Cell(12), *(Cell(6, T(key), BOLD, RIGHT) for key in keys))

    any_of = lambda *names: " or ".join(f'{name} <> "---"' for name in names)
    sizes = [f'sheave_{size}("/m{n}")' for size in ("diameter", "width") for n in (1, 2)]
    with page.when(any_of("distance", "RPM", *sizes)):
        page.heading(T("BeltDrive"))
        single(T("BeltF1F2") + " ({{f1_f2_distunit}})", "distance")
        single(T("SpeedRpm"), "RPM")
        with page.when(any_of(*sizes)):
            with page.when('m-caption("/m1") = "S"'):
                columns("Stationary", "Movable")
                page.otherwise()
                columns("Movable", "Stationary")
        sheaves("BeltDiameter", "sheave_diameter", "sheave_diameter_unit")
        sheaves("BeltWidth", "sheave_width", "sheave_width_unit")


def default(book):
    page = book.page("Belt")
    page.head("BeltTitle", ("Device", "DetectorSerial"))
    with page.when('DetectorSerial = ""'):
        page.heading(T("Result"))
        page.row(Cell(GRID, T("NoReadings"), SOFT))
        page.otherwise()
        result(page)
        feet(page)
    drive(page)
    page.closing()


TEMPLATES = {"Pulvo-PulvoReport_Full-default": default}

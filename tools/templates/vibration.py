"""The report of the vibration program."""
from house import BOLD, BOTTOM, GRID, LABEL, LINE_ABOVE, RIGHT, SOFT, WRAP, Cell, T

VELOCITY = " ({{velocityunit}})"
# Width, column of the table, text key and unit.
COLUMNS = [(5, 10, "Time", ""), (3, 5, "Velocity", VELOCITY), (3, 3, "Acceleration", " ({{accelerationunit}})"),
           (3, 4, "Bearing", ""), (2, 6, "OneX", VELOCITY), (2, 7, "TwoX", VELOCITY), (2, 8, "ThreeX", VELOCITY),
           (3, 9, "SpeedRpm", "")]


def default(book):
    page = book.page("Vibration")
    page.head("VibTitle", ("Probe", "DETECTORSERIALNUMBERS"))
    page.heading(T("Readings"))
    with page.when('DETECTORSERIALNUMBERS = ""'):
        page.row(Cell(GRID, T("NoReadings"), SOFT))
        page.otherwise()
        with page.table():
            with page.repeated():
                page.row(Cell(1, T("Number")), *(Cell(span, T(key) + unit, RIGHT, WRAP) for span, _, key, unit in COLUMNS),
                         height=26, style=LABEL | BOTTOM)
            with page.each("PlainValues"):
                page.row(Cell(1, "{{PlainValues.Column1}}", BOLD),
                         *(Cell(span, "{{PlainValues.Column%d}}" % column, RIGHT) for span, column, *_ in COLUMNS),
                         height=20, style=LINE_ABOVE)
                with page.when('PlainValues.Column2 <> ""'):
                    page.keep()
                    page.row(Cell(1), Cell(GRID - 1, "{{PlainValues.Column2}}", SOFT, WRAP), height=None)
                    page.gap(4)
            page.row(Cell(GRID, T("VibLegend"), LABEL, LINE_ABOVE), height=22)
    page.notes_and_signature()
    page = book.page("Photos")
    page.photos()


TEMPLATES = {"Vib-VibReport_Readings-default": default}

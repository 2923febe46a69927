"""The report of the vibration program."""
from house import BOLD, BOTTOM, GRID, LABEL, LINE_ABOVE, RIGHT, SOFT, WRAP, Cell, T

VELOCITY = " ({{velocityunit}})"
# Width, column of the table, text key and unit.
COLUMNS = [(3, 10, "Time", ""), (3, 5, "Velocity", VELOCITY), (3, 3, "Acceleration", " ({{accelerationunit}})"),
           (2, 4, "Bearing", ""), (3, 6, "OneX", VELOCITY), (3, 7, "TwoX", VELOCITY), (3, 8, "ThreeX", VELOCITY),
           (3, 9, "SpeedRpm", "")]
# So few readings leave room for the notes and the signature on the first page.
FITS_ONE_PAGE = "PlainValues <= 8"


def default(book):
    page = book.page("Vibration")
    page.head("VibTitle", (T("Probe"), "{{DETECTORSERIALNUMBERS}}"))
    page.heading(T("Readings"))
    with page.when('DETECTORSERIALNUMBERS = ""'):
        page.row(Cell(GRID, T("NoReadings"), SOFT))
        page.otherwise()
        with page.repeated():
            page.row(Cell(1, T("Number")), *(Cell(span, T(key) + unit, RIGHT, WRAP) for span, _, key, unit in COLUMNS), height=26,
                     style=LABEL | BOTTOM)
        with page.each("PlainValues"):
            page.row(Cell(1, "{{PlainValues.Column1}}", BOLD),
                     *(Cell(span, "{{PlainValues.Column%d}}" % column, RIGHT) for span, column, *_ in COLUMNS),
                     height=20, style=LINE_ABOVE)
            with page.when('PlainValues.Column2 <> ""'):
                page.row(Cell(1), Cell(GRID - 1, "{{PlainValues.Column2}}", SOFT, WRAP), height=None)
                page.gap(4)
        page.row(Cell(GRID, T("VibLegend"), LABEL, LINE_ABOVE), height=22)
    with page.when(FITS_ONE_PAGE):
        page.notes_and_signature()

    # On a sheet of its own, where the table's header is not repeated.
    page = book.page("Notes")
    with page.when(f"not ({FITS_ONE_PAGE})"):
        page.notes_and_signature()
    page.photos()


TEMPLATES = {"Vib-VibReport_Readings-default": default}

"""The report of the vibration program."""
from house import BOLD, GRID, LABEL, LINE_ABOVE, RIGHT, SOFT, WRAP, Cell, T

# Width, column of the table "tblvalues" and text key. The values carry their units.
COLUMNS = [(3, 10, "Time"), (3, 5, "Velocity"), (3, 3, "Acceleration"), (2, 4, "Bearing"), (3, 6, "OneX"),
           (3, 7, "TwoX"), (3, 8, "ThreeX"), (3, 9, "SpeedRpm")]
# So few readings leave room for the notes and the signature on the first page.
FITS_ONE_PAGE = "tblvalues <= 8"


def default(book):
    page = book.page("Vibration")
    page.head("VibTitle", (T("Probe"), "{{DETECTORSERIALNUMBERS}}"))
    page.heading(T("Readings"))
    with page.when('DETECTORSERIALNUMBERS = ""'):
        page.row(Cell(GRID, T("NoReadings"), SOFT))
        page.otherwise()
        with page.repeated():
            page.row(Cell(1, T("Number")), *(Cell(span, T(key), RIGHT) for span, _, key in COLUMNS), style=LABEL)
        with page.each("tblvalues"):
            page.row(Cell(1, "{{tblvalues.Column1}}", BOLD),
                     *(Cell(span, "{{tblvalues.Column%d}}" % column, RIGHT) for span, column, _ in COLUMNS),
                     height=20, style=LINE_ABOVE)
            with page.when('tblvalues.Column2 <> ""'):
                page.row(Cell(1), Cell(GRID - 1, "{{tblvalues.Column2}}", SOFT, WRAP), height=None)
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

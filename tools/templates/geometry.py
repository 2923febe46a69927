"""The reports of the flatness and twist programs."""
from house import BIG, BOLD, GRID, IMG, INDENT, LABEL, LINE, RIGHT, SHADED, SOFT, TILE, Cell, T


def report(title):
    def write(book):
        page = book.page("Result")
        page.head(title, ("Devices", "DETECTORSERIALNUMBERS"))

        page.heading(T("Result"), "{{DefaultReferencePointsUsed}}")
        figures = [("PeakToPeak", "PEAKTOPEAK"), ("Highest", "HIGHEST"), ("Lowest", "LOWEST")]
        page.row(*(Cell(8, T(key) + " ({{distunit}})") for key, _ in figures), height=16, style=LABEL | TILE | SHADED)
        page.row(*(Cell(8, "{{%s}}" % tag) for _, tag in figures), height=24, style=BIG | TILE | SHADED)
        page.row(Cell(GRID, "{{REFERENCEMODE}}", SOFT), height=22)
        page.picture(IMG("twist_result"), 195)

        with page.table():
            page.heading(T("Heights") + " ({{distunit}})")
            with page.each("ReferencePointsList"):
                # Each padlock picture stands for the next row of its column, so a row must ask for it exactly once.
                column = "{{ReferencePointsList.Column%d}}"
                half = lambda i: [Cell(1, IMG(f"referencelocked/{i}"), LINE), Cell(4, column % (2 * i + 3), SOFT, INDENT, LINE),
                                  Cell(6, column % (2 * i + 4), BOLD, RIGHT, LINE)]
                page.row(*half(0), Cell(2), *half(1), height=16)
            with page.when("HasReferencePoints"):
                page.row(Cell(GRID, T("PadlockLegend"), LABEL), height=16)

        with page.when("HasDistances"), page.table():
            page.heading(T("Distances") + " ({{spacingunit}})")
            with page.each("DistancePairs"):
                half = lambda i: [Cell(6, "{{DistancePairs.Column%d}}" % i, SOFT, LINE),
                                  Cell(5, "{{DistancePairs.Column%d}}" % (i + 1), RIGHT, LINE)]
                page.row(*half(1), Cell(2), *half(3), height=15)
        page.closing()

    return write


TEMPLATES = {
    "BasicFlatness-GeoReport_Full-default": report("FlatnessTitle"),
    "Twist-GeoReport_Full-default": report("TwistTitle"),
}

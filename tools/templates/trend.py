"""The report of the trend program."""
from house import BIG, BOLD, CENTER, GRID, IMG, LABEL, LINE, RIGHT, SHADED, SOFT, TILE, WIDTH, Cell, T

GRAPH_HEIGHT = WIDTH * 200 // 700


def details(page):
    """Temperatures are left out where they were not noted."""
    def row(*facts):
        label, value, other_label, other_value = (*facts, None, None)[:4]
        page.row(Cell(5, T(label), SOFT), Cell(6, value, RIGHT), Cell(2),
                 *([Cell(5, T(other_label), SOFT), Cell(6, other_value, RIGHT)] if other_label else []), height=16, style=LINE)
        page.keep()

    def row_with_temperature(label, value, when):
        with page.when(f'{when}Temperature <> "---"'):
            row(label, value, f"Trend{when}Temperature", "{{%sTemperature}} {{CurrentTemperatureSystem}}" % when)
            page.otherwise()
            row(label, value)

    page.heading(T("TrendRecording"), "{{StartTimeStopTime}}")
    row("TrendRecords", "{{NumberOfPoints}}", "TrendCondition", "{{MachineCondition}}")
    row_with_temperature("TrendInterval", "{{MeasurementInterval}} {{MeasurementIntervalUnit}}", "Start")
    row_with_temperature("TrendDistances", "{{SM}} / {{SC}} {{disttableunit}}", "Stop")


def default(book):
    page = book.page("Trend")
    page.head("TrendTitle", ("Devices", "DETECTORSERIALNUMBERS"))
    with page.when("NumberOfPoints = 0"):
        page.heading(T("Result"))
        page.row(Cell(GRID, T("NoReadings"), SOFT))
        page.otherwise()
        page.heading(T("TrendChange"), T("TrendLegend"))
        page.row(Cell(12, T("Vertical")), Cell(12, T("Horizontal")), style=BOLD | CENTER, height=16)
        page.row(*(Cell(6, text) for text in [T("Offset") + " ({{distunit}})", T("Angle") + " ({{angleunit}})"] * 2),
                 style=LABEL | CENTER, height=14)
        page.row(*(Cell(6, "{{%s}}" % tag)
                   for tag in ["VerticalOffset", "VerticalAngle", "HorizontalOffset", "HorizontalAngle"]),
                 style=BIG | SHADED | TILE, height=30)
        page.heading(T("TrendGraphs"), T("TrendMarkers"))
        page.picture(IMG("offsetgraph"), GRAPH_HEIGHT)
        page.picture(IMG("anglegraph"), GRAPH_HEIGHT)

    details(page)
    page.closing()


TEMPLATES = {"Tremora-TremoraReport_Trend-default": default}

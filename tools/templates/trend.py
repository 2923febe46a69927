"""The report of the trend program."""
from house import BIG, BOLD, CENTER, GRID, IMG, LABEL, LINE, RIGHT, SHADED, SOFT, TILE, WIDTH, Cell, T

GRAPH_HEIGHT = WIDTH * 200 // 700


def detail(label, value, other_label, other_value):
    return Cell(5, T(label), SOFT), Cell(6, value, RIGHT), Cell(2), Cell(5, T(other_label), SOFT), Cell(6, other_value, RIGHT)


def default(book):
    page = book.page("Trend")
    page.head("TrendTitle", (T("Devices"), "{{DETECTORSERIALNUMBERS}}"))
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

    with page.together():
        page.heading(T("TrendRecording"), "{{StartTimeStopTime}}")
        for row in [("TrendRecords", "{{NumberOfPoints}}", "TrendCondition", "{{MachineCondition}}"),
                    ("TrendInterval", "{{MeasurementInterval}} {{MeasurementIntervalUnit}}",
                     "TrendStartTemperature", "{{StartTemperature}} {{CurrentTemperatureSystem}}"),
                    ("TrendDistances", "{{SM}} / {{SC}} {{disttableunit}}",
                     "TrendStopTemperature", "{{StopTemperature}} {{CurrentTemperatureSystem}}")]:
            page.row(*detail(*row), height=16, style=LINE)
    page.closing()


TEMPLATES = {"Tremora-TremoraReport_Trend-default": default}

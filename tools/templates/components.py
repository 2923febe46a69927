"""The workbooks that other templates include. The report page offers the choice of photos when one of them is included."""
from house import CENTER, Cell, T


def pictures(table, title_key):
    """One photo is large; several are side by side."""
    def write(book):
        page = book.page(table)

        def row(*columns, height):
            page.row(*(Cell(24 // len(columns), "{{Photo(%s)}}" % column if column else None, CENTER) for column in columns),
                     height=height)
            page.gap(4)

        with page.when(f"{table} = 1"), page.table():
            page.heading(T(title_key))
            with page.each(table):
                row(f"{table}.Path", height=230)

        pairs = table + "Pairs"
        first, second = f"{pairs}.First", f"{pairs}.Second"
        with page.when(f"{table} > 1"), page.table():
            page.heading(T(title_key))
            with page.each(pairs), page.when(f'{second} <> ""'):
                row(first, second, height=180)
                page.otherwise()
                row(first, None, height=180)

    return write


TEMPLATES = {
    "Components/_Photo": pictures("Photos", "Photos"),
    "Components/_IR": pictures("IR", "ThermalImages"),
}

"""The workbooks that other templates include. The report page offers the choice of photos when one of them is included."""
from house import T


def pictures(table, title_key):
    def write(book):
        page = book.page(table)

        def photo():
            page.gap(4)
            page.picture("{{Photo(%s.Path)}}" % table, height=230)

        with page.each(table), page.when("row0 = 0"):
            with page.together():
                page.heading(T(title_key))
                photo()
            page.otherwise()
            photo()

    return write


TEMPLATES = {
    "Components/_Photo": pictures("Photos", "Photos"),
    "Components/_IR": pictures("IR", "ThermalImages"),
}

import QtQuick
import Orvo.Framework
import Orvo.Controls
import Orvo.Gallery

// The main menu with the entries of a page.
LayoutRoot {
    id: page
    property bool grid: true

    onWindowChanged: window => {
        if (window)
            Samples.OpenMainMenu();
    }
    Component.onDestruction: Samples.Clear()

    MenuCommand { item: "save"; text: "Save as template"; icon: "Icon.Save" }
    MenuCommand { item: "view"; text: "View"; icon: "Icon.Preview" }
    MenuCheckbox { item: "view/grid"; text: "Grid"; checked: page.grid; onToggled: on => page.grid = on }
    MenuCheckbox { item: "view/values"; text: "Values" }
    MenuCommand { item: "delete"; text: "Delete last value"; icon: "Icon.Delete"; enabled: false }
}

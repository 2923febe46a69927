import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// The keypad whose keys are whole values.
Rectangle {
    id: page
    color: Theme.page
    Component.onCompleted: current.forceActiveFocus()
    Component.onDestruction: Gui.CloseSidebar(Gui.Right)

    Grid {
        x: Theme.edge
        y: Theme.edge
        columns: 2
        spacing: Theme.gap

        InputField { largeInfoText: "Offset"; negatable: true; classification: Enum.Classification.Small; realValue: -5.54 }
        InputField { largeInfoText: "Diameter"; realValue: 120 }
        InputField { largeInfoText: "Distance S–M" }
        InputField { largeInfoText: "Distance S–C"; isRequired: true }
        InputField { largeInfoText: "Speed"; quantity: Enum.Quantity.Frequency; realValue: 25; icon: "Icon.Rpm" }
        InputField { id: current; largeInfoText: "Bolts"; quantity: Enum.Quantity.Number; keyboardType: InputFieldBase.Bolt; realValue: 6 }
        InputField { largeInfoText: "Out of reach"; realValue: 9000; inputValid: false }
        InputField { largeInfoText: "Locked"; realValue: 250; enabled: false }
    }
    Sidebar {
        vm: Gui.RightSideVM
    }
}

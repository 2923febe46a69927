import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// Numeric fields in their states, and the keypad of the one that is being filled in.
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

        InputField { id: current; largeInfoText: "Offset"; negatable: true; classification: Enum.Classification.Small; realValue: -5.54 }
        InputField { largeInfoText: "Diameter"; realValue: 120 }
        InputField { largeInfoText: "Distance S–M" }
        InputField { largeInfoText: "Distance S–C"; isRequired: true }
        InputField { largeInfoText: "Speed"; quantity: Enum.Quantity.Frequency; realValue: 25; icon: "Icon.Rpm" }
        InputField { largeInfoText: "Bolts"; quantity: Enum.Quantity.Number; keyboardType: InputFieldBase.Bolt; realValue: 6 }
        InputField { largeInfoText: "Out of reach"; realValue: 123456789012; inputValid: false }
        InputField { largeInfoText: "Locked"; realValue: 250; enabled: false }
    }
    Sidebar {
        vm: Gui.RightSideVM
    }
}

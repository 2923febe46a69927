pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Controls

// Controls for special purposes.
Rectangle {
    id: page
    color: Theme.page

    component Heading: PlainText {
        color: Theme.soft
        font.pixelSize: Theme.labelText
    }

    Row {
        x: Theme.edge
        y: Theme.edge
        spacing: Theme.gap

        Column {
            width: 404
            spacing: 14
            Heading { text: "Held for a moment" }
            ProgressButton { width: parent.width; icon: "Icon.Delete"; text: "Hold to delete all" }
            Heading { text: "A text out of a list" }
            Spinner { width: parent.width; label: "Layout"; source: ["Standard", "Short", "With pictures"]; value: "Short" }
            Row {
                spacing: Theme.gap
                VerticalSpinner { label: "hour"; source: ["07", "08", "09"]; value: "09" }
                VerticalSpinner { label: "minute"; source: ["00", "15", "30", "45"]; value: "30"; wrap: true }
            }
            Heading { text: "Batteries" }
            Row {
                spacing: Theme.gap
                Repeater {
                    model: [5, 20, 40, 60, 80, 100, 0]
                    BatteryIndicator {
                        required property real modelData
                        batteryLevel: modelData
                        size: IconSizes.Medium
                    }
                }
            }
        }
        Column {
            width: 404
            spacing: 14
            Heading { text: "Progress" }
            Card {
                width: parent.width
                height: 184
                BlockingProgress { x: 20; y: 20; width: parent.width - 40; label: "Taking values"; progress: 62; abortCommand: Gui.NextLang }
            }
            Heading { text: "Words and icons" }
            IconTextFormatter { width: parent.width; iconAndText: "Turn to <icon>Icon.12-6</icon>"; maxFontSize: 28 }
            IconTextFormatter { width: parent.width; isMultiline: true; maxFontSize: 40; iconAndText: "Loosen the bolt, wait until the value stands still, then tighten it and press <icon>Icon.Ok</icon>" }
            Row {
                spacing: Theme.gap
                IconPresenter { icon: "Icon.Measure" }
                IconPresenter { icon: "Icon.Measure"; isSelected: true; selectedColor: Theme.active }
                IconPresenter { icon: "Icon.Measure"; enabled: false }
            }
        }
        EllipticalPanel {
            width: 404
            height: 404
            itemAlignment: EllipticalPanel.Inside
            Repeater {
                model: ["12", "3", "6", "9"]
                CommandButton {
                    required property string modelData
                    width: 72
                    height: 72
                    text: modelData
                }
            }
        }
    }
}

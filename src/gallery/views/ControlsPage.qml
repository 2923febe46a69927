import QtQuick
import Orvo.Framework

Rectangle {
    id: page
    color: Theme.page

    component Heading: PlainText {
        color: Theme.soft
        font.pixelSize: Theme.smallText
    }

    Row {
        x: Theme.edge
        y: Theme.edge
        spacing: Theme.gap

        Card {
            width: 404
            height: 764
            Column {
                x: 18
                y: 18
                width: parent.width - 36
                spacing: 10
                Heading { text: "Buttons" }
                CommandButton { width: parent.width; primary: true; icon: "Icon.Add"; text: "Take value" }
                CommandButton { width: parent.width; primary: true; icon: "Icon.Add"; text: "Take value"; enabled: false }
                CommandButton { width: parent.width; icon: "Icon.Zero"; text: "Zero all" }
                CommandButton { width: parent.width; icon: "Icon.Undo"; text: "Undo"; enabled: false }
                CommandButton { width: parent.width; text: "Chosen"; selected: true }
                CommandButton { width: parent.width; icon: "Icon.Email"; text: "A text that is much too long for its button" }
                Heading { text: "Icon buttons" }
                Row {
                    spacing: Theme.touchGap
                    IconButton { icon: "Icon.More" }
                    IconButton { icon: "Icon.Help" }
                    IconButton { icon: "Icon.Unlocked"; enabled: false }
                    IconButton { icon: "Icon.No.Such.Icon" }
                }
            }
        }
        Card {
            width: 404
            height: 764
            Column {
                x: 18
                y: 18
                width: parent.width - 36
                spacing: 8
                Heading { text: "Choices" }
                SegmentedSwitch { width: parent.width; options: ["By hand", "Automatic"]; onChosen: index => currentIndex = index }
                SegmentedSwitch { width: parent.width; options: ["mm", "inch", "mil"]; currentIndex: 2 }
                SegmentedSwitch { width: parent.width; options: ["Off", "On"]; enabled: false }
                Row {
                    spacing: Theme.touchGap
                    ToggleSwitch { checked: true; onToggled: on => checked = on }
                    ToggleSwitch { onToggled: on => checked = on }
                    ToggleSwitch { checked: true; enabled: false }
                }
                Stepper { width: parent.width; text: "Filter"; value: 3; to: 3; onStepped: next => value = next }
                Heading { text: "Numbers" }
                NumberText { value: "-5.54"; unit: "mm" }
                NumberText { value: "0.02"; unit: "mm/m" }
                NumberText { value: "---"; unit: "mm"; size: Theme.titleText }
                Heading { text: "Texts" }
                PlainText { text: "Title"; font.pixelSize: Theme.titleText; font.weight: Font.Medium }
                PlainText { text: "Body with <b>markup</b> as it is written" }
                PlainText { text: "Label"; font.pixelSize: Theme.labelText; color: Theme.soft }
            }
        }
        Card {
            width: 404
            height: 764
            Column {
                y: 18
                width: parent.width
                Heading { x: 18; text: "Rows"; height: 30 }
                ListRow { width: parent.width; text: "One line"; Icon { icon: "Icon.Chevron.Right" } }
                ListRow { width: parent.width; icon: "Icon.Folder"; text: "Gearbox 3, north hall"; detail: "Yesterday, 14:20" }
                ListRow { width: parent.width; icon: "Icon.Settings.Units"; text: "Chosen"; detail: "Millimetres"; selected: true }
                ListRow { width: parent.width; icon: "Icon.Wifi"; text: "With a switch"; ToggleSwitch { checked: true } }
                ListRow { width: parent.width; icon: "Icon.Power"; text: "Disabled"; enabled: false; separated: false }
                Heading { x: 18; text: "Colours"; height: 40; verticalAlignment: Text.AlignVCenter }
                Grid {
                    x: 18
                    columns: 4
                    spacing: 8
                    Repeater {
                        model: ["page", "card", "sand", "ink", "soft", "dark", "active", "softActive", "ok", "softOk", "near", "outside", "softOutside", "selection"]
                        Rectangle {
                            required property string modelData
                            width: 86
                            height: 56
                            radius: Theme.buttonRadius
                            color: Theme[modelData]
                            border.width: 1
                            border.color: Theme.sand
                            Heading { anchors.centerIn: parent; text: parent.modelData; font.pixelSize: 13; color: parent.color.hslLightness < 0.45 ? Theme.card : Theme.ink }
                        }
                    }
                }
            }
        }
    }
}

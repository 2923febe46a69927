pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Gallery

// A measuring page as the sketches have it.
Item {
    id: root
    required property SamplePageVM vm

    component Unit: Card {
        id: unit
        property string place
        property string name
        property var values: []
        width: 404
        height: 500

        Rectangle {
            x: 16
            y: 16
            width: 44
            height: 44
            radius: 10
            color: Theme.dark
            PlainText { anchors.centerIn: parent; text: unit.place; color: Theme.card; font.pixelSize: Theme.titleText; font.weight: Font.Bold }
        }
        PlainText { x: 76; y: 26; text: unit.name; font.weight: Font.Medium }
        IconButton { anchors.right: parent.right; anchors.rightMargin: 8; y: 10; icon: "Icon.More"; color: Theme.soft }
        Row {
            x: 28
            anchors.bottom: parent.bottom
            anchors.bottomMargin: 24
            spacing: 44
            Repeater {
                model: unit.values
                Column {
                    id: value
                    required property var modelData
                    PlainText { text: value.modelData[0]; color: Theme.soft; font.pixelSize: Theme.labelText }
                    NumberText { value: value.modelData[1]; unit: value.modelData[2] }
                }
            }
        }
    }

    Unit { x: 18; y: 18; place: "A"; name: "Detector S"; values: [["V", "0.39", "mm"], ["H", "-5.54", "mm"]] }
    Unit { x: 438; y: 18; place: "B"; name: "Machine level"; values: [["X", "0.02", "mm/m"]] }
    Card {
        x: 858
        y: 18
        width: 404
        height: 500
        clip: true
        PlainText { x: 20; y: 24; text: "Recorded"; font.weight: Font.Medium }
        PlainText { x: 116; y: 24; text: "7"; color: Theme.soft }
        Column {
            y: 92
            width: parent.width
            Repeater {
                model: 6
                ListRow {
                    id: row
                    required property int index
                    width: parent ? parent.width : 0
                    text: 7 - index
                    selected: index === 0
                    NumberText { value: "0.3" + (9 - row.index); size: FontSizes.TableBody; weight: Font.Normal }
                    NumberText { value: "-5.5" + row.index; size: FontSizes.TableBody; weight: Font.Normal }
                }
            }
        }
    }
    SegmentedSwitch { x: 18; y: 534; options: ["By hand", "Automatic"] }
    Stepper { x: 858; y: 534; text: "Filter"; value: 3 }
    Row {
        x: 18
        y: 622
        spacing: Theme.gap
        CommandButton { width: 194; height: 84; icon: "Icon.Cross"; text: "Zero all" }
        CommandButton { width: 194; height: 84; icon: "Icon.Halve"; text: "Halve all" }
        CommandButton { width: 194; height: 84; icon: "Icon.Reset"; text: "Reset all" }
        CommandButton { width: 194; height: 84; icon: "Icon.Undo"; text: "Undo" }
        CommandButton { width: 404; primary: true; icon: "Icon.Add"; text: "Take value" }
    }
}

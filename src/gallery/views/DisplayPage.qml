pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Shapes
import Orvo.Framework

Rectangle {
    id: page
    color: Theme.page

    component Heading: PlainText {
        color: Theme.soft
        font.pixelSize: Theme.smallText
    }
    component Outline: Shape {
        id: shape
        property string path
        ShapePath {
            fillColor: Theme.card
            strokeColor: Theme.soft
            PathSvg { path: shape.path }
        }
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
                spacing: 12
                Heading { text: "Text fields" }
                TextInputField { width: parent.width; placeholderText: "Name of the machine" }
                TextInputField { width: parent.width; text: "Gearbox 3, north hall"; Focus.isDefault: true }
                TextInputField { width: parent.width; text: "secret"; isPassword: true }
                TextInputField { width: parent.width; text: "-12.5"; mask: TextInputField.Decimal; negatable: true; enabled: false }
                TextBox { width: parent.width; height: 90; text: "Free text over several lines: the bolts of the gearbox were loose, and two old shims were under foot 3." }
                Heading { text: "Instruction" }
                TextFlow { width: parent.width; text: "Turn both shafts to 12 o'clock, then press <icon=Icon.Ok> and wait until the values are still." }
                Heading { text: "One text size for all" }
                SizeGroup { id: sizes; buttons: [zero, halve] }
                Row {
                    spacing: Theme.touchGap
                    CommandButton { id: zero; width: 178; icon: "Icon.Zero"; text: "Null"; textSize: sizes.pixelSize }
                    CommandButton { id: halve; width: 178; icon: "Icon.Halve"; text: "Alle halbieren"; textSize: sizes.pixelSize }
                }
                Heading { text: "Networks" }
                Row {
                    spacing: 6
                    Repeater {
                        model: [0, 1, 2, 3, 4]
                        WifiIcon { required property int modelData; level: modelData }
                    }
                    WifiIcon { networkState: WifiIcon.Locked; level: 3 }
                    WifiIcon { networkState: WifiIcon.Warning }
                    WifiIcon { networkState: WifiIcon.NotInRange; level: -1 }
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
                spacing: 12
                Heading { text: "Value boxes" }
                Row {
                    spacing: Theme.touchGap
                    ValueBox { width: 178; value: "0.39" }
                    ValueBox { width: 178; label: "Offset"; value: "-5.54"; unit: "mm" }
                }
                Row {
                    spacing: Theme.touchGap
                    ValueBox { width: 178; height: 150; label: "S"; value: "12.04"; serial: "24116" }
                    ValueBox { width: 178; height: 150; label: "Outside"; value: "0.88"; unit: "mm"; color: Theme.softOutside }
                }
                Heading { text: "Units" }
                Repeater {
                    model: [["Length", Units.Current.Length(0.1234, Enum.Classification.Small), Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Small)], ["Angle", Units.Current.Angle(0.001, Enum.Classification.Small), Units.Current.Unit(Enum.Quantity.Angle, Enum.Classification.Small)], ["Temperature", Units.Current.Temperature(21.04, Enum.Classification.Default), Units.Current.Unit(Enum.Quantity.Temperature, Enum.Classification.Default)], ["No value", Units.Current.Length(NaN, Enum.Classification.Small), ""]]
                    ListRow {
                        id: row
                        required property var modelData
                        width: parent ? parent.width : 0
                        text: modelData[0]
                        NumberText { value: row.modelData[1]; unit: row.modelData[2]; size: FontSizes.TableBody }
                    }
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
                spacing: 12
                Heading { text: "Outlines" }
                Outline { width: 366; height: 200; path: GeometryFactory.CreateKavrelBorderGeometry(366, 200, GeometryFactory.All) }
                Outline { width: 366; height: 200; path: GeometryFactory.CreateKavrelBorderGeometry(366, 200, GeometryFactory.TopLeft) }
                Outline { width: 366; height: 200; path: GeometryFactory.CreateRoundedBorderGeometry(366, 200, 4, 24, 0, 24, 48) }
            }
        }
    }
}

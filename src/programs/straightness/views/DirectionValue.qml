import QtQuick
import Orvo.Framework

// The value of one direction, large, under its letter.
Column {
    id: root

    property string label
    property double value

    PlainText {
        text: root.label
        color: Theme.soft
        font.pixelSize: Theme.labelText
    }
    NumberText {
        value: Units.Current.Length(root.value, Enum.Classification.Small)
        unit: Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Small)
        room: root.width - Theme.step
    }
}

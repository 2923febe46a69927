import QtQuick
import Orvo.Framework
import Orvo.Gallery

Item {
    id: root
    required property SampleSettingsVM vm

    PlainText {
        x: 32
        y: 32
        text: "Interval"
        font.pixelSize: FontSizes.Header3
        font.weight: Font.Medium
    }
    CommandButton {
        x: 32
        y: 676
        width: parent.width - 64
        height: 88
        primary: true
        text: "Done"
    }
}

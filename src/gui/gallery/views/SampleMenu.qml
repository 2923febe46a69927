import QtQuick
import Orvo.Framework
import Orvo.Gallery

Item {
    id: root
    required property SampleMenuVM vm

    PlainText {
        x: 24
        y: 28
        text: "Automatic recording"
        color: Theme.card
        font.pixelSize: FontSizes.Header3
        font.weight: Font.Medium
    }
}

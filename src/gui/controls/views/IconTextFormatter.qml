// Only tests and the gallery use this file: no page needs it.
import QtQuick
import Orvo.Framework

// A line of our own words and icons: "Loosen bolt 1 <icon>Icon.Ok</icon>". A line that is much too long is wrapped, in
// smaller letters, where that is allowed.
Item {
    id: root

    property string iconAndText
    property bool useUpperCase: false
    property bool isMultiline: false
    property real maxFontSize: 44
    property color color: Theme.ink
    readonly property bool isFolded: isMultiline && line.implicitWidth > 2 * width

    implicitWidth: line.implicitWidth
    implicitHeight: isFolded ? folded.height : line.height

    TextFlow {
        id: line
        visible: !root.isFolded
        // Nothing is cut off.
        transformOrigin: Item.Left
        scale: Math.min(1, root.width / Math.max(1, implicitWidth))
        text: root.iconAndText
        size: root.maxFontSize
        color: root.color
        capitalization: root.useUpperCase ? Font.AllUppercase : Font.MixedCase
    }
    TextFlow {
        id: folded
        visible: root.isFolded
        width: parent.width
        text: root.iconAndText
        size: root.maxFontSize / 2
        color: root.color
        capitalization: line.capitalization
    }
}

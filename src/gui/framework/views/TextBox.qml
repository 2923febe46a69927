import QtQuick
import Orvo.Framework

// Free text over several lines, which scroll with the cursor.
Rectangle {
    id: root

    property string path // of the field, for GM
    property alias input: field
    property alias text: field.text
    property alias readOnly: field.readOnly

    radius: Theme.buttonRadius
    color: Theme.page
    border.width: field.activeFocus ? 3 : 1
    border.color: field.activeFocus ? Theme.active : Theme.sand

    Flickable {
        id: lines
        anchors.fill: parent
        anchors.margins: 3 // the border
        contentHeight: field.height
        clip: true
        boundsBehavior: Flickable.StopAtBounds

        // Qt's TextArea would take a click at the first letter for the third of three, and select the paragraph.
        TextEdit {
            id: field
            width: lines.width
            height: Math.max(lines.height, implicitHeight)
            padding: 15
            activeFocusOnTab: true
            wrapMode: TextEdit.Wrap
            color: Theme.ink
            selectionColor: Theme.softActive
            selectedTextColor: Theme.ink
            font.family: Theme.textFont
            font.pixelSize: Theme.bodyText
            onCursorRectangleChanged: {
                const line = cursorRectangle;
                lines.contentY = Math.max(line.bottom + padding - lines.height, Math.min(lines.contentY, line.top - padding));
            }
            GM.path: root.path
        }
    }
}

import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// One popup: the darkened page, and on it a card with header, content and buttons.
Item {
    id: root

    required property PopupWindow modelData
    readonly property PopupView view: content.item as PopupView || plain
    readonly property bool fillsWidth: view.horizontalWindowAlignment === 0
    readonly property bool fillsHeight: view.verticalWindowAlignment === 0
    // The popup makes room for the keypad of its fields.
    property real keypadWidth: Gui.RightSideVM.IsOpen && Gui.RightSideVM.IsOverPopups ? Gui.RightSideVM.MinWidth : 0
    readonly property real freeWidth: width - keypadWidth

    Component.onCompleted: if (view.firstField)
        view.firstField.forceActiveFocus()

    Behavior on keypadWidth {
        NumberAnimation {
            duration: Theme.slide
        }
    }

    PopupView {
        id: plain
        visible: false
    }
    Rectangle {
        anchors.fill: parent
        color: "black"
        opacity: root.modelData.IsOpen && root.view.fadeBackground ? 0.45 : 0
        Behavior on opacity {
            NumberAnimation {
                duration: 450
            }
        }
    }
    TouchStopper {
        // Once it has closed, the second of two quick taps must not press what was behind.
        enabled: root.modelData.IsOpen ? root.view.backgroundStopsTouches : !root.modelData.CanBeTapped
    }
    Rectangle {
        id: card

        readonly property real margin: root.view.contentMargin
        readonly property real roomX: root.freeWidth - 2 * root.view.windowMargin
        readonly property real roomY: root.height - 2 * root.view.windowMargin
        readonly property real above: header.visible ? header.height : margin
        readonly property real edge: Math.max(Theme.edge, margin)
        readonly property real around: above + (buttons.visible ? 2 * edge + buttons.height : margin)

        visible: root.modelData.IsOpen
        enabled: visible // the focus is lost at once, and a word that is still being typed reaches its field
        width: root.fillsWidth ? roomX : Math.min(roomX, Math.max(content.implicitWidth, buttons.visible ? buttons.implicitWidth : 0) + 2 * margin)
        height: root.fillsHeight ? roomY : Math.min(roomY, content.implicitHeight + around)
        x: place(root.view.horizontalWindowAlignment, Qt.AlignLeft, Qt.AlignRight, root.freeWidth - width)
        y: place(root.view.verticalWindowAlignment, Qt.AlignTop, Qt.AlignBottom, root.height - height)
        radius: root.fillsWidth && root.fillsHeight && root.view.windowMargin === 0 ? 0 : Theme.cardRadius
        color: Theme.card
        border.width: 1
        border.color: root.view.strokeColor

        function place(alignment: int, near: int, far: int, room: real): real {
            const margin = root.view.windowMargin;
            return alignment === near ? margin : alignment === far ? room - margin : room / 2;
        }

        // The card itself does not pass taps on.
        TouchStopper {}
        Rectangle {
            id: header
            x: 1
            y: 1
            width: parent.width - 2
            height: !root.view.showHeader ? 0 : Math.max(72, title.height + 28)
            visible: height > 0
            radius: card.radius
            color: root.view.headerBackground
            PlainText {
                id: title
                x: Theme.edge + 6
                width: parent.width - x - (close.visible ? close.width + 16 : x)
                anchors.verticalCenter: parent.verticalCenter
                text: root.view.header
                wrapMode: Text.Wrap
                maximumLineCount: 2
                font.pixelSize: Theme.titleText
                font.weight: Font.Medium
            }
            IconButton {
                id: close
                anchors.right: parent.right
                anchors.rightMargin: Theme.step
                anchors.verticalCenter: parent.verticalCenter
                visible: root.view.showCloseButton
                text: qsTrId("Popup_Close")
                icon: "Icon.Close"
                ButtonProperties.bindToKey: "Escape"
                command: root.modelData.CloseCommand
            }
        }
        VmLoader {
            id: content
            x: card.margin
            y: card.above
            width: parent.width - 2 * card.margin
            height: parent.height - card.around
            vm: root.modelData.Content
        }
        ButtonList {
            id: buttons
            anchors.bottom: parent.bottom
            anchors.bottomMargin: card.edge
            x: card.edge
            width: parent.width - 2 * card.edge
            visible: count > 0
            buttons: root.view.buttons
            buttonLayout: root.view.buttonLayout
            // A message has one button and no other way back.
            backIndex: root.view.showCloseButton ? -1 : 0
        }
        // Takes the second of two quick taps. The controls below stay as they are: greyed for a moment, they would flicker.
        TouchStopper {
            enabled: !root.modelData.CanBeTapped
        }
    }
}

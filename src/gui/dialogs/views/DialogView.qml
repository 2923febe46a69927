import QtQuick
import Orvo.Framework
import Orvo.Dialogs

PopupView {
    id: root

    required property Dialog vm

    header: vm.Title
    showHeader: vm.Title !== "" || vm.ShowCloseButton
    showCloseButton: vm.ShowCloseButton
    contentMargin: 24
    buttons: vm.Buttons
    buttonLayout: vm.Buttons.Count > 3 ? "Vertical" : "Horizontal"
    implicitWidth: vm.WidthOfScreen > 0 ? vm.WidthOfScreen * Sizes.ScreenWidth : 592
    implicitHeight: Math.min(body.height, 420)

    // A long message is scrolled.
    Flickable {
        anchors.fill: parent
        contentHeight: body.height
        interactive: contentHeight > height
        clip: interactive
        boundsBehavior: Flickable.StopAtBounds

        Column {
            id: body
            width: parent.width
            spacing: Theme.gap
            PlainText {
                width: parent.width
                visible: text !== ""
                text: root.vm.Message
                wrapMode: Text.Wrap
                elide: Text.ElideNone
                lineHeight: 1.15
            }
            Row {
                visible: root.vm.ShouldRenderSuppressCheckbox
                spacing: Theme.gap
                ToggleSwitch {
                    id: suppress
                    text: root.vm.SuppressMessage
                    checked: root.vm.Suppress
                    onToggled: checked => root.vm.Suppress = checked
                }
                PlainText {
                    width: Math.min(implicitWidth, body.width - suppress.width - Theme.gap)
                    height: Math.max(implicitHeight, Theme.touch)
                    verticalAlignment: Text.AlignVCenter
                    wrapMode: Text.Wrap
                    text: root.vm.SuppressMessage
                    TapHandler {
                        onTapped: suppress.toggled(!suppress.checked)
                    }
                }
            }
        }
    }
}

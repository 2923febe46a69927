import QtQuick
import Orvo.Framework
import Orvo.Dialogs

PlainText {
    id: root

    required property UnitInfoVM vm

    rightPadding: 12
    text: vm.Content
    color: Theme.sand
}

import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Programs

PopupView {
    id: root

    required property CreateTemplateDialogVM vm

    component Choice: ListRow {
        id: choice
        property bool checked
        signal chosen(bool checked)
        width: parent ? parent.width : 0
        onClicked: chosen(!checked)
        ToggleSwitch {
            text: choice.text
            checked: choice.checked
            onToggled: checked => choice.chosen(checked)
        }
    }

    header: qsTrId("CreateTemplateDialog_Header")
    windowMargin: Theme.edge
    contentMargin: 24
    showCloseButton: !vm.IsStoring
    // At the top, above the system's keyboard.
    verticalWindowAlignment: Qt.AlignTop
    firstField: name.input
    implicitWidth: 640
    implicitHeight: fields.height
    buttons: [save]

    ButtonInfo {
        id: save
        name: "save"
        text: qsTrId("CreateTemplateDialog_Save")
        icon: "Icon.Save"
        command: root.vm.CreateTemplateCommand
    }
    Column {
        id: fields
        width: parent.width
        spacing: Theme.gap

        NameField {
            id: name
            width: parent.width
            vm: root.vm
        }
        Column {
            width: parent.width
            Choice {
                text: qsTrId("CreateTemplateDialog_IncludePhotos")
                checked: root.vm.IncludePhotos
                onChosen: checked => root.vm.IncludePhotos = checked
            }
            Choice {
                text: qsTrId("CreateTemplateDialog_IncludeNotes")
                checked: root.vm.IncludeNotes
                onChosen: checked => root.vm.IncludeNotes = checked
            }
            Choice {
                text: qsTrId("CreateTemplateDialog_IncludeShortCut")
                checked: root.vm.IncludeShortCut
                onChosen: checked => root.vm.IncludeShortCut = checked
                separated: false
            }
        }
        CodeRow {
            vm: root.vm
        }
    }
    StoringCover {
        vm: root.vm
    }
}

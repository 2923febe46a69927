pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Files

PopupView {
    id: root

    required property FileManagerVM vm
    readonly property FileListVM files: vm.List
    // The bar at the bottom has three states: browsing, ticking files and editing the filter.
    readonly property bool isBrowsing: !files.IsSelecting && !vm.InEditFilterView
    readonly property bool isLocal: files.SelectedSource === FileListVM.Local
    readonly property bool isUsb: files.SelectedSource === FileListVM.USB
    readonly property var sourceNames: [qsTrId("FileManager_Source_Local"), qsTrId("FileManager_Source_USB"), qsTrId("Cirrane")]
    readonly property var sourceIcons: ["Icon.Source.Local", "Icon.Source.USB", "Icon.Source.Cirrane"]
    readonly property var sortNames: [qsTrId("FileManager_Sort_Type"), qsTrId("FileManager_Sort_Name"), qsTrId("FileManager_Sort_Date")]
    readonly property string count: files.SelectedFilesCount > 0 ? " (" + files.SelectedFilesCount + ")" : ""

    header: isLocal ? qsTrId("MainMenu_FileManager") : sourceNames[files.SelectedSource]
    windowMargin: Theme.edge
    contentMargin: Theme.edge
    horizontalWindowAlignment: 0
    verticalWindowAlignment: 0
    GM.path: "files"

    component Action: CommandButton {
        Layout.preferredWidth: primary ? 240 : Theme.actionWidth
        Layout.preferredHeight: 72
    }

    ColumnLayout {
        anchors.fill: parent
        spacing: Theme.gap

        Item {
            Layout.fillWidth: true
            Layout.fillHeight: true
            clip: true

            FileList {
                id: shown
                width: parent.width - filters.opened * (filters.width + Theme.gap)
                height: parent.height
                vm: root.files
                compact: root.vm.InEditFilterView
                emptyText: qsTrId(root.files.SelectedSource === FileListVM.Cirrane && root.files.IsCirraneOffline ? "FileManager_Empty_Offline"
                    : root.files.HasFilter ? "FileManager_Empty_Filter" : root.isLocal ? "FileManager_Empty_Local" : "FileManager_Empty")
            }
            RowLayout {
                id: filters

                property real opened: root.vm.InEditFilterView ? 1 : 0

                x: shown.width + Theme.gap
                width: (parent.width - Theme.gap) / 2
                height: parent.height
                visible: opened > 0
                spacing: Theme.gap

                Behavior on opened {
                    NumberAnimation {
                        duration: 400
                    }
                }
                FilterPanel {
                    Layout.preferredWidth: 1
                    title: qsTrId("FileManager_Filter_Program")
                    items: root.vm.AvailableProgramFilters
                    command: root.vm.SetProgramFilterCommand
                }
                FilterPanel {
                    Layout.preferredWidth: 1
                    title: qsTrId("FileManager_Filter_Category")
                    items: root.vm.AvailableCategoryFilters
                    command: root.vm.SetCategoryFilterCommand
                }
            }
        }
        RowLayout {
            visible: root.vm.IsSortingOptionsVisible
            spacing: Theme.gap

            Repeater {
                model: [2, 1, 0]

                Action {
                    required property int modelData
                    text: root.sortNames[modelData]
                    selected: root.files.CurrentSortType === modelData
                    icon: selected ? root.files.SortIcon : ""
                    command: root.files.SortCommand
                    parameter: modelData
                }
            }
        }
        RowLayout {
            visible: root.vm.IsSourceVisible
            spacing: Theme.gap

            LayoutRepeater {
                model: [true, root.files.UsbAvailable, root.files.CirraneAvailable]

                Action {
                    required property int index
                    required property bool modelData
                    visible: modelData
                    text: root.sourceNames[index]
                    icon: root.sourceIcons[index]
                    selected: root.files.SelectedSource === index
                    onClicked: root.files.SelectedSource = index
                }
            }
        }
        RowLayout {
            spacing: Theme.gap

            Action {
                visible: root.isBrowsing
                text: qsTrId("FileManager_Sort")
                icon: root.files.SortIcon
                selected: root.vm.IsSortingOptionsVisible
                command: root.vm.ToggleSortCommand
                GM.path: "files/sort"
            }
            Action {
                visible: root.isBrowsing
                text: qsTrId("FileManager_Filter")
                icon: "Icon.Filter"
                selected: root.files.HasFilter
                command: root.vm.EditFilters
                GM.path: "files/filter"
            }
            Action {
                visible: root.isBrowsing && !root.files.HasFilter
                text: qsTrId("FileTag_Template")
                icon: "Icon.Filter.Template"
                command: root.vm.QuickFilterTemplates
                GM.path: "files/templates"
            }
            Action {
                visible: !root.files.IsSelecting && root.files.HasFilter
                text: qsTrId("FileManager_ClearFilters")
                icon: "Icon.Reset"
                command: root.vm.ClearFilters
                GM.path: "files/clearfilters"
            }
            Action {
                visible: root.isBrowsing && (root.files.UsbAvailable || root.files.CirraneAvailable)
                text: qsTrId("FileManager_Source")
                icon: root.sourceIcons[root.files.SelectedSource]
                selected: root.vm.IsSourceVisible
                command: root.vm.ToggleSourceCommand
                GM.path: "files/source"
            }
            Action {
                visible: root.vm.InEditFilterView && root.vm.CanScanCode
                text: qsTrId("MainMenu_Scan")
                icon: "Icon.QR"
                command: root.vm.ScanCode
                GM.path: "files/scan"
            }
            Action {
                visible: root.files.IsSelecting
                text: qsTrId("FileManager_Header_Delete") + root.count
                icon: "TrashIcon"
                command: root.files.DeleteFilesCommand
                GM.path: "files/delete"
            }
            Item {
                Layout.fillWidth: true
            }
            Action {
                visible: root.files.IsSelecting
                text: qsTrId("FileManager_SelectAll")
                icon: root.files.IsSelectAllChecked ? "Icon.Checkbox.On" : "Icon.Checkbox.Off"
                command: root.files.ToggleAllCheckboxesCommand
                GM.path: "files/all"
            }
            Action {
                visible: !root.vm.InEditFilterView && (root.isLocal || root.isUsb)
                text: qsTrId(root.files.IsSelecting ? "FileManager_CancelSelect" : "FileManager_SelectFiles")
                icon: root.files.IsSelecting ? "Icon.Cancel" : "Icon.Checkbox.On"
                command: root.vm.ToggleFileSelect
                ButtonProperties.bindToKey: root.files.IsSelecting ? "Escape" : ""
                GM.path: "files/select"
            }
            Action {
                visible: root.files.IsSelecting
                primary: root.isLocal
                text: qsTrId("FileManager_Share") + root.count
                icon: "ShareIcon"
                command: root.files.ShareFilesCommand
                GM.path: "files/share"
            }
            Action {
                visible: root.files.IsSelecting && root.isUsb
                primary: true
                text: qsTrId("FileManager_Import") + root.count
                icon: "Icon.Download"
                command: root.files.ImportFilesCommand
                GM.path: "files/import"
            }
            Action {
                visible: root.vm.InEditFilterView
                primary: true
                text: qsTrId("FileManager_Filter_Done")
                icon: "Icon.Ok"
                command: root.vm.CloseEditFilters
                GM.path: "files/done"
            }
        }
    }
}

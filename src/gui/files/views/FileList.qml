pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Files

// The rows of a file list, or what to do when there are none.
Card {
    id: root

    required property FileListVM vm
    property string emptyText
    // Without the rows' buttons.
    property bool compact: false
    readonly property bool isLoading: vm.IsLoading

    // A refresh replaces all rows.
    onIsLoadingChanged: {
        if (isLoading)
            place.keep();
        else
            place.restore();
    }

    ScrollPlace { id: place; view: rows }

    ListView {
        id: rows
        // A selected row does not stick out of the round corners.
        anchors { fill: parent; leftMargin: 1; rightMargin: 1; topMargin: Theme.cardRadius / 2; bottomMargin: Theme.cardRadius / 2 }
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        model: root.vm.FileItems
        delegate: FileRow {
            width: rows.width
            list: root.vm
            showsCommands: !root.compact && !root.vm.IsSelecting
        }
    }
    ScrollMark {
        view: rows
    }
    PlainText {
        anchors.centerIn: parent
        width: parent.width * 0.7
        visible: rows.count === 0
        text: root.vm.IsLoading ? qsTrId("FileManager_Loading") : root.emptyText
        color: Theme.soft
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
    }
}

pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Controls

// The pages of a document below each other, as wide as the view allows.
Item {
    id: root

    required property PdfViewerVM vm
    // Above the first page and below the last one.
    property real margin: 0
    // Shows a blank page until there is a document.
    property bool showsPlaceholder: true
    readonly property real pageWidth: width - 2 * Theme.gap
    readonly property real pageHeight: pageWidth * 1447 / 1024

    clip: true

    Rectangle {
        x: Theme.gap
        y: root.margin
        width: root.pageWidth
        height: root.pageHeight
        visible: root.showsPlaceholder && pages.count === 0
        color: Theme.card
    }
    ListView {
        id: pages

        readonly property real pitch: root.pageHeight + spacing
        readonly property bool isEmpty: count === 0
        readonly property int topPage: Math.max(0, Math.floor((contentY - originY) / pitch))

        anchors.fill: parent
        spacing: Theme.gap
        boundsBehavior: Flickable.StopAtBounds
        model: root.vm.Pages
        topMargin: root.margin
        bottomMargin: root.margin
        delegate: Item {
            id: sheet
            required property PdfPage modelData
            width: root.width
            height: root.pageHeight

            Rectangle {
                x: Theme.gap
                width: root.pageWidth
                height: root.pageHeight
                color: Theme.card
                PdfPageImage {
                    anchors.fill: parent
                    page: sheet.modelData
                }
            }
        }
        onTopPageChanged: root.vm.ScrollToNewPage(topPage)
        onPitchChanged: toTop.restart()
        onIsEmptyChanged: toTop.restart()
    }
    // The list loses its position when the pages get their size.
    Timer {
        id: toTop
        interval: 0
        running: true
        onTriggered: {
            pages.positionViewAtBeginning();
            pages.contentY = pages.originY - root.margin;
            root.vm.ScrollToNewPage(0);
        }
    }
    Connections {
        target: root.vm
        function onScrollRequested(page: int, offset: real) {
            pages.contentY = pages.originY + page * pages.pitch + offset * root.pageHeight;
            pages.returnToBounds();
        }
    }
    Rectangle {
        anchors { right: parent.right; bottom: parent.bottom; rightMargin: Theme.gap + Theme.step; bottomMargin: Theme.step }
        width: number.width + 2 * Theme.gap
        height: number.height + Theme.gap
        visible: pages.count > 1
        radius: height / 2
        color: Theme.dark

        PlainText {
            id: number
            // The page in the middle of the view.
            readonly property int page: Math.floor((pages.contentY - pages.originY + root.height / 2) / pages.pitch)
            anchors.centerIn: parent
            text: (page + 1) + " / " + pages.count
            color: Theme.card
            font.pixelSize: Theme.labelText
        }
    }
}

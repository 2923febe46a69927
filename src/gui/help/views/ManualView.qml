pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Help

PopupView {
    id: root

    required property ManualVM vm
    // While this is set, the page follows the opened section; the layout takes some steps to settle.
    property bool followsSection: true

    header: qsTrId("LayoutRoot_Manual")
    windowMargin: Theme.edge
    contentMargin: Theme.edge
    horizontalWindowAlignment: 0
    verticalWindowAlignment: 0
    GM.path: "manual"

    function scrollToSection() {
        if (!followsSection)
            return;
        const section = sections.itemAt(vm.SectionIndex);
        page.contentY = Math.max(0, Math.min(section ? section.y : 0, page.contentHeight - page.height));
    }

    Connections {
        target: root.vm
        function onOpened() {
            page.cancelFlick();
            root.followsSection = true;
            root.scrollToSection();
        }
    }
    RowLayout {
        anchors.fill: parent
        spacing: Theme.gap

        Card {
            Layout.preferredWidth: 340
            Layout.fillHeight: true

            ListView {
                id: chapters
                anchors.fill: parent
                anchors.margins: 1
                clip: true
                boundsBehavior: Flickable.StopAtBounds
                model: root.vm.Chapters
                currentIndex: root.vm.ChapterIndex
                onCurrentIndexChanged: positionViewAtIndex(currentIndex, ListView.Contain)
                onHeightChanged: positionViewAtIndex(currentIndex, ListView.Contain)
                delegate: ListRow {
                    required property int index
                    required property string modelData
                    width: chapters.width
                    text: modelData
                    selected: index === root.vm.ChapterIndex
                    onClicked: root.vm.OpenChapter(index)
                }
            }
            ScrollMark {
                view: chapters
            }
        }
        Item {
            Layout.fillWidth: true
            Layout.fillHeight: true

            Flickable {
                id: page
                anchors.fill: parent
                anchors.rightMargin: Theme.gap
                clip: true
                boundsBehavior: Flickable.StopAtBounds
                contentHeight: column.height
                onMovementStarted: root.followsSection = false
                onHeightChanged: root.scrollToSection()

                Column {
                    id: column
                    width: page.width
                    onPositioningComplete: root.scrollToSection()

                    Repeater {
                        id: sections
                        model: root.vm.Sections

                        ManualSectionView {
                            required property int index
                            width: column.width
                            isChapter: index === 0
                            isMarked: index > 0 && index === root.vm.SectionIndex
                            onLinkActivated: link => root.vm.OpenLink(link)
                            GM.path: "manual/section" + index
                        }
                    }
                }
            }
            ScrollMark {
                view: page
            }
        }
    }
}

import QtQuick
import Orvo.Framework

// Keeps a list where the user has scrolled it while all its rows are replaced. With `rows` it does so by itself; else call
// keep() before, and restore() after.
QtObject {
    id: root

    required property ListView view
    property ObjectListModel rows: null
    property real scrolled: 0
    property bool isKept: false
    readonly property Connections resets: Connections {
        target: root.rows
        function onModelAboutToBeReset() { root.keep(); }
        // The list itself is notified after this.
        function onModelReset() { Qt.callLater(root.restore); } // qmllint disable
    }

    function keep() {
        if (isKept)
            return;
        view.forceLayout();
        scrolled = view.contentY - view.originY;
        isKept = true;
    }
    function restore() {
        view.forceLayout();
        view.contentY = view.originY + Math.max(0, Math.min(scrolled, view.contentHeight - view.height));
        isKept = false;
    }
}

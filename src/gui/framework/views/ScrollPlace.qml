import QtQuick

// Keeps a list where the user has scrolled it while all its rows are replaced: call keep() before, and restore() after.
QtObject {
    required property ListView view
    property real scrolled: 0

    function keep() {
        view.forceLayout();
        scrolled = view.contentY - view.originY;
    }
    function restore() {
        view.forceLayout();
        view.contentY = view.originY + Math.max(0, Math.min(scrolled, view.contentHeight - view.height));
    }
}

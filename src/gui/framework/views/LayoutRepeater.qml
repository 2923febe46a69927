import QtQuick

// The Repeater for a layout whose items change. Until its next frame, a layout of Qt 6.4 still arranges items that it has
// lost; if it is resized after they are destroyed, the application crashes. So it is arranged before that.
Repeater {
    function arrange() {
        if (parent)
            parent.ensurePolished();
    }

    // Runs before the item is destroyed, which is queued after this.
    onItemRemoved: Qt.callLater(arrange) // qmllint disable
}

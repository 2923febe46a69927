pragma Singleton
import QtQuick

// The item in the frame, where the title bar is, that shows the titles that pages bring themselves.
QtObject {
    property Item item: null
}

pragma Singleton
import QtQuick

// Counts the MessagePlace items. While a page has one, the frame does not show the message strip itself.
QtObject {
    property int count: 0
}

pragma Singleton
import QtQuick

// What a tap on the padlock in the title bar does; the running program's view sets it.
QtObject {
    property QtObject command: null
}

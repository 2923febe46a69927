import QtQuick
import Orvo.Logic

// A named value of a condition, which other elements of the view read by the path "./" and its key.
LogicComponent {
    property string key
    property var value
}

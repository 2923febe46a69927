// Only tests and the gallery use this file: no page needs it.
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls

// The units and grades of an offset and an angle, in one line.
RowLayout {
    id: root

    property string leftUnit
    property string rightUnit
    property int offsetToleranceValue: 0
    property int angleToleranceValue: 0

    spacing: Theme.step

    GradeMark { grade: root.offsetToleranceValue }
    PlainText { Layout.fillWidth: true; text: root.leftUnit; color: Theme.soft }
    GradeMark { grade: root.angleToleranceValue }
    PlainText { Layout.fillWidth: true; text: root.rightUnit; color: Theme.soft }
}

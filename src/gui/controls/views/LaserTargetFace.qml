import QtQuick
import Orvo.Framework
import Orvo.Controls

// The face of a detector with the laser spot or line, the lines of the program's zero and the border warnings.
PsdGrid {
    id: root

    required property LaserTargetBaseVM vm
    readonly property bool isHit: vm.Notice === ""
    // The view model counts in layout units: 640 across the face.
    readonly property real lineY: height / 2 - vm.LaserLineMargin / 1280 * height

    implicitWidth: 160
    implicitHeight: 160

    Rectangle {
        y: Math.round(root.height * (0.5 + root.vm.CenterLineY / 640))
        width: root.width
        height: Theme.hairline
        visible: root.isHit
        color: Theme.sand
    }
    Rectangle {
        x: Math.round(root.width * (0.5 + root.vm.CenterLineX / 640))
        width: Theme.hairline
        height: root.height
        visible: root.isHit && root.vm.ShowVerticalCenterLine
        color: Theme.sand
    }
    LaserLine {
        visible: root.isHit && root.vm.IsLineLaser
        centerY: root.lineY
    }
    LaserSpot {
        visible: root.isHit && !root.vm.IsLineLaser
        scale: 0.8
        centerX: root.vm.ShowVerticalCenterLine ? (root.vm.LaserPointMargin.x + 25) / 640 * root.width : root.width / 2
        centerY: root.lineY
    }
    BorderWarnings {
        showSides: root.vm.ShowSideBorderWarnings
        leftStrength: root.vm.LeftBorderWarningOpacity
        rightStrength: root.vm.RightBorderWarningOpacity
        topStrength: root.vm.TopBorderWarningOpacity
        bottomStrength: root.vm.BottomBorderWarningOpacity
    }
    PlainText {
        anchors { fill: parent; margins: 14 }
        text: root.isHit ? ""
            : root.vm.Notice === "LaserTarget_Choose" && !root.vm.CanOpenDetectorList ? qsTrId("LiveDevice_NoDevice")
            : qsTrId(root.vm.Notice)
        color: Theme.card
        font.pixelSize: Theme.labelText
        wrapMode: Text.Wrap
        horizontalAlignment: Text.AlignHCenter
        verticalAlignment: Text.AlignVCenter
    }
}

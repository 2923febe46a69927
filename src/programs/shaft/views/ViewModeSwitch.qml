import QtQuick
import Orvo.Framework

// Vertical, horizontal, or both side by side.
SegmentedSwitch {
    property Command command
    property bool allowSplitView: false

    implicitWidth: options.length * 72 + 8
    implicitHeight: Theme.touch
    options: allowSplitView ? [qsTrId("ResultPage_ViewMode_V"), qsTrId("ResultPage_ViewMode_H"), "VH"]
                            : [qsTrId("ResultPage_ViewMode_V"), qsTrId("ResultPage_ViewMode_H")]
    onChosen: index => command.Execute(["V", "H", "VH"][index])
}

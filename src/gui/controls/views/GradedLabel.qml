import QtQuick
import Orvo.Framework
import Orvo.Controls

// What the offset label and the gap label share. Without a tolerance table the name of the grade decides the colour.
GradedValue {
    required property GradedLabelVM label
    property string tolerance: label.ToleranceGrading
    readonly property bool isExcellent: tolerance === "Standard" || tolerance === "Precision"

    title: label.InfoText
    icon: label.ResultIcon
    iconScaleX: label.IconScaleX
    iconScaleY: label.IconScaleY
    grade: label.ToleranceValue
    gradeColor: isExcellent ? Theme.ok : tolerance === "Minimal" ? ColorConstants.SignalYellow : Theme.outside
    gradeText: isNaN(label.RealValue) ? ""
             : isExcellent ? qsTrId("Shaft_Tolerance_Grading_Excellent")
             : tolerance === "Minimal" ? qsTrId("Shaft_Tolerance_Grading_Acceptable")
             : tolerance === "Bad" ? qsTrId("Shaft_Tolerance_Grading_Bad") : ""
}

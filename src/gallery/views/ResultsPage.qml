pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Controls
import Orvo.Gallery

Card {
    ResultSamples { id: samples }

    Flow {
        anchors.fill: parent
        anchors.margins: Theme.edge
        spacing: Theme.gap

        Repeater {
            model: samples.Boxes
            ResultBox { required property ResultBoxVM modelData; vm: modelData; title: "Angle"; unit: "mm/100 mm" }
        }
        Repeater {
            model: samples.Labels
            VmLoader { required property GradedLabelVM modelData; width: 285; height: 108; vm: modelData }
        }
        ShaftResultRow { result: samples.Values; symbols: samples.Symbols }
        OffsetAngleInfoPanel { width: 600; leftUnit: "mm"; rightUnit: "mm/100 mm"; angleToleranceValue: -1 }
        Repeater {
            model: Array.from(Icons.Keys).filter(key => /^(Aligned|Angle|Gap|Offset|Spacer)/.test(key))
            Column {
                id: sample
                required property string modelData
                width: 140
                ResultIcon { width: 140; height: 80; icon: sample.modelData }
                PlainText { width: 140; horizontalAlignment: Text.AlignHCenter; text: sample.modelData; font.pixelSize: 12 }
            }
        }
    }
}

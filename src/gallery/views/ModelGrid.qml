pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Scene
import Orvo.Gallery

// 3D models side by side. A cell is a model's name, or its name, a space and its number of feet or bolts.
Rectangle {
    id: root

    readonly property var machines: ["ElectricMotor", "Pump", "GearChange", "FlangeFan", "Generator", "DieselMotor", "Compressor2Throw", "Compressor4Throw", "Compressor6Throw", "GasTurbine_v1", "GasTurbine_v2", "WindGearbox", "BB1", "BB2", "BB3", "BB4", "BB5", "GenericMachine", "GenericBox", "GenericCylinder", "SupportBearing", "EmptyShaft", "DetachedCardanFixture"]
    property var cells: machines
    property int columns: 6
    property int rows: 4
    property bool isMirrored: false

    color: Theme.card

    GridView {
        id: grid
        anchors.fill: parent
        cellWidth: Math.floor(width / root.columns)
        cellHeight: height / root.rows
        cacheBuffer: 0
        model: root.cells
        delegate: SceneView {
            id: cell

            required property string modelData

            width: grid.cellWidth
            height: grid.cellHeight
            bottomInset: 12
            scene: sample.scene

            ModelSample {
                id: sample
                name: cell.modelData.split(" ")[0]
                count: Number(cell.modelData.split(" ")[1] ?? -1)
                isMirrored: root.isMirrored
            }
            PlainText {
                anchors.horizontalCenter: parent.horizontalCenter
                anchors.bottom: parent.bottom
                anchors.bottomMargin: Theme.step
                text: cell.modelData
                font.pixelSize: Theme.smallText
            }
        }
    }
}

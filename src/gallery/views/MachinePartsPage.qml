import Orvo.Gallery

ModelGrid {
    cells: ["ShortFlex", "SpacerShaft", "DetachedCardan", "DetectorS", "DetectorM", "LineDetectorS", "LineDetectorM", "VerticalMachine 4", "VerticalMachine 6", "VerticalMachine 8", "VerticalMachine 10", "BasePlate"]
    columns: 6
    rows: 2
}

import Orvo.Gallery

ModelGrid {
    cells: ["ShortFlex", "SpacerShaft", "DetachedCardan", "DetectorS", "DetectorM", "VerticalMachine 4", "VerticalMachine 6", "VerticalMachine 8", "VerticalMachine 10", "BasePlate"]
    columns: 5
    rows: 2
}

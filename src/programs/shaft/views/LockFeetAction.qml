import QtQuick
import Orvo.Framework
import Orvo.Shaft

// Enters and leaves the lock-feet mode; for a cardan it moves the lock to the next foot pair.
PageAction {
    required property ResultAdjustVMBase vm

    visible: vm.LockFeetTabVisible
    icon: vm.IsFootPairLocked || vm.IsCardan ? "Icon.Locked" : "Icon.Unlocked"
    text: vm.IsCardan ? qsTrId("ResultPage_MoveLock") : qsTrId("ResultPage_LockFeet")
    selected: vm.LockFeetEnabled
    command: vm.LockFeetCommand
}

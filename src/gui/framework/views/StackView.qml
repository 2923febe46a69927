// Only tests and the gallery use this file: no page needs it.
import QtQuick
import Orvo.Framework

// Shows the current page of a row of pages.
AnimatableContentControl {
    required property StackViewController controller

    animationType: controller.Animation
    vm: controller.CurrentViewVM
}

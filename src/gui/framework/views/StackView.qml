import QtQuick
import Orvo.Framework

// Shows the current page of a row of pages.
AnimatableContentControl {
    required property StackViewController controller

    animationType: controller.Animation
    vm: controller.CurrentViewVM
}

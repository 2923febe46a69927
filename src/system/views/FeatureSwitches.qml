import QtQuick
import Orvo.System

Repeater {
    SettingSwitch {
        required property FeatureViewModel modelData
        text: qsTrId(modelData.DisplayName)
        checked: modelData.IsEnabled
        onToggled: checked => modelData.IsEnabled = checked
    }
}

import QtQuick
import Orvo.System

SettingsColumn {
    id: root

    required property BetaFeatureSettingsViewModel vm

    FeatureSwitches {
        model: root.vm.Features
    }
}

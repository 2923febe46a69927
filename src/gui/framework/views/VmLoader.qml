import QtQuick
import Orvo.Framework

// Shows a view model with the view that its class names.
Loader {
    property QtObject vm: null

    onVmChanged: {
        if (vm)
            setSource(ViewLocator.ViewOf(vm), { vm: vm });
        else
            source = "";
    }
}

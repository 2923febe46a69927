// Only tests and the gallery use this file: no page needs it.
import QtQuick
import Orvo.Framework

// Gives the buttons of a row one text size, the largest at which every text fits:
//   SizeGroup { id: sizes; buttons: [zero, halve] }   CommandButton { id: zero; textSize: sizes.pixelSize }
QtObject {
    property list<CommandButton> buttons
    readonly property real pixelSize: {
        let size = Theme.bodyText;
        for (let i = 0; i < buttons.length; ++i)
            size = Math.min(size, buttons[i].fittingTextSize);
        return Math.max(Theme.smallText, size);
    }
}

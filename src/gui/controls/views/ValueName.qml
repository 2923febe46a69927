import Orvo.Framework

// The name of a value, which may begin with an icon: "<icon>Icon.Angle.WithMargin</icon>X".
TextFlow {
    color: Theme.soft
    size: Theme.labelText
}

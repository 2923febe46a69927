#pragma once

#include <QGuiApplication>

namespace Kavrel::Orvo {

// False on an X server that nobody manages, as on a display unit: windows there must place themselves.
bool HasWindowManager(QGuiApplication const& application);

}  // namespace Kavrel::Orvo

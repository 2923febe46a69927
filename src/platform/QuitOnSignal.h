#pragma once

class QCoreApplication;

namespace Kavrel::Orvo {

// SIGTERM and Ctrl+C end the application in order, through its event loop. Once per process.
void QuitOnSignal(QCoreApplication& application);

}  // namespace Kavrel::Orvo

#pragma once

class QCoreApplication;

namespace Kavrel::Orvo {

// SIGTERM, Ctrl+C and a closed terminal quit the application through its event loop, so that it can clean up. A closed
// output pipe does not end it. Call it once per process.
void QuitOnSignal(QCoreApplication& application);

}  // namespace Kavrel::Orvo

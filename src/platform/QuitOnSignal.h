#pragma once

class QCoreApplication;

namespace Kavrel::Orvo {

// SIGTERM, Ctrl+C and a closed terminal end the application in order, through its event loop. A closed output pipe does
// not end it. Call it once per process.
void QuitOnSignal(QCoreApplication& application);

}  // namespace Kavrel::Orvo

#pragma once

class QCoreApplication;

namespace Kavrel::Orvo {

// SIGTERM, Ctrl+C and a closed terminal end the application in order, through its event loop. That nobody reads its
// output any more does not end it. Once per process.
void QuitOnSignal(QCoreApplication& application);

}  // namespace Kavrel::Orvo

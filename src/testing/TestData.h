#pragma once

#include <QString>

namespace Kavrel::Orvo {

// The checkout's folder, with a slash at its end.
QString SourceFolder();

inline QString AssetsFolder() { return SourceFolder() + "assets"; }

#ifdef ORVO_TEST_DATA
// The path of a file in the tests/data folder of the module under test.
inline QString TestData(QString const& name) { return SourceFolder() + ORVO_TEST_DATA + name; }
#endif

}  // namespace Kavrel::Orvo

#pragma once

#include <QString>

namespace Kavrel::Orvo {

// The path of a file in the tests/data folder of the module under test.
QString TestData(QString const& name);

// The checkout's assets folder.
QString AssetsFolder();

}  // namespace Kavrel::Orvo

#pragma once

#include <QString>

namespace Kavrel::Orvo::AssetsManager {

// The folder of the files that come with the application: texts, templates, pictures, manual. It is the nearest
// "assets" beside or above the executable: beside it when installed, the source tree's when run from a build folder.
QString Folder();

}  // namespace Kavrel::Orvo::AssetsManager

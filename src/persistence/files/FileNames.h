#pragma once

#include <QString>
#include <functional>

namespace Kavrel::Orvo {

// Replaces each of the 23 characters that are not allowed in a file name here, "." and "/" among them; so pass the name
// without folder and extension. A name that Windows keeps for a device, such as "Aux", gets the replacement at its end:
// Windows can neither open nor delete such files, whatever their extension.
QString ReplaceIllegalCharacters(QString const& name, QString const& replaceWith);

// The file's name as a memory stick and Windows can have it: earlier versions have made files such as "Aux.zip".
QString NameOnSticks(QString fileName);

// The path of a file that does not exist yet, nor is being written: "A.zip", else "A_rev0.zip", "A_rev1.zip" and so on
// for "_rev".
QString GetUniqueFilePath(QString const& folder, QString const& fileNameWithExtension, QString const& separator);
// The same for any other reason why a path is taken.
QString GetUniqueFilePath(QString const& folder, QString const& fileNameWithExtension, QString const& separator,
                          std::function<bool(QString const& path)> const& isTaken);

// The same for a file that is written now, by WriteFileSafely or CopyFileSafely: no other thread gets its name.
QString TakeUniqueFilePath(QString const& folder, QString const& fileNameWithExtension, QString const& separator);
// Makes the part file. Returns false when somebody writes the file already, or has just finished it.
bool TakeFilePath(QString const& path);

}  // namespace Kavrel::Orvo

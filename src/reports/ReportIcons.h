#pragma once

#include <QImage>

// The small pictures of the reports, by the names that templates use. They are drawn, not read from files.
namespace Kavrel::Orvo::ReportIcons {

// The picture name of an IconSelector key, such as "offset_up". Only spacer shafts have mirrored pictures. Logs an
// unknown key and returns an empty name.
QString ConvertIconNameToPNGFileName(QString const& iconKey, bool mirror);
// "tolerance_star1" to "tolerance_star3", "warning", or "white" for a value that is not graded.
QString TolerancePictureName(int grade);

// Draws a picture by one of the names above, or "padlock". With "_b" at the end of its name a result icon is grey, for
// column headings. Returns a null image for any other name.
QImage Draw(QString const& name, bool flipX = false, bool flipY = false);

}  // namespace Kavrel::Orvo::ReportIcons

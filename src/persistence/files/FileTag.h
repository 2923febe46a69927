#pragma once

#include <QStringList>

#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo {

enum class FileType { Image, Pdf, Excel, Measurement, Invalid };

// Tags describe what a file is and how the user has marked it. The application's tags begin with "@": "@Shaft" and the
// other programs, the categories below, the mark of a favourite, and "@id=" with the code of a QR label.
namespace FileTag {

inline QString const Measurement = QStringLiteral("@measurement");
inline QString const Template = QStringLiteral("@template");
inline QString const Image = QStringLiteral("@Image");
inline QString const Pdf = QStringLiteral("@Pdf");
inline QString const Excel = QStringLiteral("@Excel");
inline QString const Favorite = QStringLiteral("@favorite");
inline QString const QR = QStringLiteral("@id=");

QStringList const& AllProgramTags();
QStringList const& AllCategoryTags();

// The key of the tag's text; null for a tag that has none.
QString LanguageKeyForTag(QString const& tag);
QString IconKeyForTag(QString const& tag);

// A printed code's text as measurements store it: one short line without control characters.
QString CodeText(QString const& scanned);

}  // namespace FileTag
}  // namespace Kavrel::Orvo

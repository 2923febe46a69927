#pragma once

#include <QByteArray>
#include <QHash>
#include <QString>
#include <QStringList>

namespace Kavrel::Orvo {

// The texts of one language: lines "key = text", in which "\n" starts a new line and "#" a comment.
struct TextFile {
  QHash<QString, QString> Texts;
  QStringList Problems;  // one line for each malformed line and for each duplicate key (the first one counts)
};

TextFile ReadTextFile(QByteArray const& content);

}  // namespace Kavrel::Orvo

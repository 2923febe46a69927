#pragma once

#include <QString>

// Letters for machines, feet and points, as spreadsheets label columns: A … Z, AA … ZZ, AAA …
namespace Kavrel::Orvo::Prefix {

QString IndexToPrefix(int index);
// The index of a label of capital letters; -1 for any other text.
int PrefixToIndex(QStringView prefix);

}  // namespace Kavrel::Orvo::Prefix

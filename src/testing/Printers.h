#pragma once

#include <QString>
#include <ostream>

// Included by every test file: failures show Qt's texts as text.
inline void PrintTo(QString const& text, std::ostream* out) { *out << '"' << text.toStdString() << '"'; }

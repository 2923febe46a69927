#pragma once

#include <QString>
#include <stdexcept>

namespace Kavrel::Orvo {

// A template or its data that cannot become a report. The text names the file, the sheet and the cell.
class ReportError : public std::runtime_error {
 public:
  explicit ReportError(QString const& text) : std::runtime_error(text.toStdString()) {}
};

}  // namespace Kavrel::Orvo

#pragma once

#include <QVersionNumber>
#include <stdexcept>

namespace Kavrel::Orvo {

// An update file that cannot be used. The text is for the log.
class UpdateError : public std::runtime_error {
 public:
  explicit UpdateError(QString const& message) : std::runtime_error(message.toStdString()) {}
};

// Each throws UpdateError for a text of another form. The error never contains the text, which may come from any file.

// Two to four numbers with dots between them. 1.2 is lower than 1.2.0.
QVersionNumber DottedVersion(QString const& text);
// The same for the part before the first "-": "8.3.3-beta1" is 8.3.3.
QVersionNumber SemVerToVersion(QString const& text);
// A whole number: "12" is 12.0.
QVersionNumber FirmwareVersion(QString const& text);

}  // namespace Kavrel::Orvo

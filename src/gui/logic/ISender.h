#pragma once

#include <QString>
#include <QVariant>

namespace Kavrel::Orvo {

// The running program, as the receiver of the events that views send with FSMAction.
class ISender {
 public:
  virtual ~ISender() = default;
  // Returns false when the program's state machine has no such event.
  virtual bool SendNamedEvent(QString const& enumeration, QString const& member, QVariant const& parameter) = 0;
};

}  // namespace Kavrel::Orvo

#pragma once

#include "platform/xml/XmlTable.h"

namespace Kavrel::Orvo {

// The step at which a program resumes, and that of a program started from it.
struct SessionState {
  QString ProgramName;
  int State = 0;  // of the program's own enumeration
  std::unique_ptr<SessionState> SubSessionState;
};
void DescribeXml(XmlTable<SessionState>& xml);

}  // namespace Kavrel::Orvo

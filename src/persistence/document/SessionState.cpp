#include "persistence/document/SessionState.h"

namespace Kavrel::Orvo {

void DescribeXml(XmlTable<SessionState>& xml) {
  xml.Element("ProgramName", &SessionState::ProgramName);
  xml.Element("State", &SessionState::State);
  xml.Element("SubSessionState", &SessionState::SubSessionState);
}

}  // namespace Kavrel::Orvo

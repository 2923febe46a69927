#include "devices/bus/messages/Message.h"

namespace Kavrel::Orvo {

bool List::IsReply(Message const& other) const { return other.As<ListR>(); }
bool ListR::IsReply(Message const& other) const { return other.As<List>(); }
bool Read::IsReply(Message const& other) const { return other.As<ReadR>(); }
bool ReadR::IsReply(Message const& other) const { return other.As<Read>(); }
bool Write::IsReply(Message const& other) const { return other.As<WriteR>(); }
bool WriteR::IsReply(Message const& other) const { return other.As<Write>(); }
bool ConnectR::IsReply(Message const& other) const { return other.As<Connect>(); }
bool DisconnectR::IsReply(Message const& other) const { return other.As<Disconnect>(); }
bool LinkAvailable::IsReply(Message const& other) const { return other.As<LinkAvailableR>(); }

QString ListR::ResourcesString() const {
  QStringList serials;
  for (auto const& resource : Resources) serials += resource.ToString();
  return serials.join(u',');
}

}  // namespace Kavrel::Orvo

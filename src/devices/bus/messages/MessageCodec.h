// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include "devices/bus/messages/Message.h"

namespace Kavrel::Orvo {

// The byte form of requests, answers and the messages that announce links.
namespace MessageBuilder {
// Empty when the message has no byte form. Throws when a value has none, or when a text or a list is too long.
QByteArray Encode(Message const& message);
// The first bytes of every message that belongs to the application id.
QByteArray GetSubscriberFilter(std::int32_t appId);
}  // namespace MessageBuilder

namespace MessageFactory {
// Throws when the bytes are no message.
std::shared_ptr<Message> Decode(QByteArrayView bytes);
}  // namespace MessageFactory

}  // namespace Kavrel::Orvo

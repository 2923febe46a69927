#pragma once

#include "platform/Host.h"

namespace Kavrel::Orvo::SystemInfo {

// Device, system and versions, several lines for the head of the log.
QString Summary(Host const& host);

}  // namespace Kavrel::Orvo::SystemInfo

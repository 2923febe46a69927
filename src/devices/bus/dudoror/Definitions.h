#pragma once

#include <QString>
#include <cstdint>

#include "platform/EnumName.h"

// The function protocol of the newer devices. A device has three Bluetooth LE characteristics, one for each channel. A
// message is a short header and a payload, cut into fragments that fit into one characteristic each.
namespace Kavrel::Orvo::Dudoror {

inline constexpr int DefaultDataPackageLength = 20;

enum class Channel { Report = 0, Configuration = 1, Control = 2 };
inline constexpr int ChannelCount = 3;

// The characteristic of each channel.
inline QString const Channels[ChannelCount] = {"b9666ce3-52fd-11e5-885d-feff819cdc9f",
                                               "b9666ce1-52fd-11e5-885d-feff819cdc9f",
                                               "b9666ce2-52fd-11e5-885d-feff819cdc9f"};

enum class Operation : std::uint8_t { Read = 'R', Write = 'W', Event = 'E' };

// Whether a device accepts a request. After Incomplete, more answers follow.
enum class PayloadStatus : std::uint8_t { Nack = 0, Ok = 1, Incomplete = 2 };

// Why a device refuses a request, and the result of each written parameter.
enum class ErrorCode : std::int32_t {
  None = 1,
  Unknown = -1,
  FragmentLimitReached = -2,
  FragmentNotAccepted = -3,
  NotSupported = -4,
  Parse = -9,
  NoSuchAction = -10,
  TypeMismatch = -11,
  TypeLengthMismatch = -12,
  DataNotHandled = -13,
  NotAllowed = -14,
  OutOfRange = -15
};

}  // namespace Kavrel::Orvo::Dudoror

template <>
struct Kavrel::Orvo::EnumRange<Kavrel::Orvo::Dudoror::ErrorCode> {
  static constexpr int First = -15;
  static constexpr int Last = 1;
};

// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

namespace Kavrel::Orvo {

// Whether the Wi-Fi adapter is switched on.
enum class WifiState {
  WIFI_STATE_DISABLING,
  WIFI_STATE_DISABLED,
  WIFI_STATE_ENABLING,
  WIFI_STATE_ENABLED,
  WIFI_STATE_UNKNOWN
};

// How far the adapter has come with joining a network.
enum class SupplicantState {
  DISCONNECTED,
  INTERFACE_DISABLED,
  INACTIVE,
  SCANNING,
  AUTHENTICATING,
  ASSOCIATING,
  ASSOCIATED,
  FOUR_WAY_HANDSHAKE,
  GROUP_HANDSHAKE,
  COMPLETED,
  DORMANT,
  UNINITIALIZED,
  INVALID
};

inline bool IsValidState(SupplicantState state) { return state < SupplicantState::UNINITIALIZED; }
inline bool IsHandshakeState(SupplicantState state) {
  return state >= SupplicantState::AUTHENTICATING && state <= SupplicantState::GROUP_HANDSHAKE;
}
inline bool IsConnecting(SupplicantState state) {
  return IsHandshakeState(state) || state == SupplicantState::COMPLETED;
}
inline bool IsDriverActive(SupplicantState state) {
  return IsValidState(state) && state != SupplicantState::INTERFACE_DISABLED;
}

}  // namespace Kavrel::Orvo

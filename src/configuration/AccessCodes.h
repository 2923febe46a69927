#pragma once

#include "configuration/EncryptionService.h"

// The codes that open the hidden modes. They are secrets of the installation; one that is not set opens nothing.
namespace Kavrel::Orvo::AccessCodes {

constexpr char const* BetaModeCode = "menu.beta_code";
constexpr char const* ServiceModeCode = "menu.service_code";
constexpr char const* DevelopmentModeCode = "menu.developer_code";

inline bool IsCode(ConfigManager& config, IEncryptionService& encryption, char const* storageId, int code) {
  bool isSet = false;
  int const expected = LoadSecret(config, encryption, storageId).toInt(&isSet);
  return isSet && code == expected;
}

}  // namespace Kavrel::Orvo::AccessCodes

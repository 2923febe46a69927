#pragma once

#include <vector>

#include "foundation/DevSetting.h"

namespace Kavrel::Orvo {

class ConfigManager;
class FeatureService;
class Frame;
class IEncryptionService;
class IWifiManager;
class Lexicon;
class SessionManager;
class SoftwareUpdates;
struct FileServices;

// What the settings pages use. The application has one. Pages are deleted later, so their destructors must not use it.
struct SettingsServices {
  Orvo::Frame& Frame;
  Orvo::Lexicon& Lexicon;
  ConfigManager& Config;
  IEncryptionService& Encryption;
  FeatureService& Features;
  SessionManager& Sessions;
  FileServices& Files;
  IWifiManager& Wifi;
  SoftwareUpdates& Updates;
  std::vector<DevSetting> DeveloperSettings{};
  // The page on which developers try out devices.
  std::function<void()> OpenDeveloperPage{};
  // The dialog that updates a detector's firmware.
  std::function<void()> OpenDetectorUpdate{};
};

}  // namespace Kavrel::Orvo

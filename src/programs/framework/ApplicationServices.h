#pragma once

#include "devices/services/devices/DeviceSuperSystem.h"
#include "foundation/ThreadHelper.h"
#include "gui/dialogs/Dialogs.h"
#include "persistence/configuration/EncryptionService.h"
#include "persistence/configuration/FeatureService.h"
#include "persistence/session/SessionManager.h"
#include "programs/framework/dialogs/CodeScanner.h"

namespace Kavrel::Orvo {

class ProgramHost;

// What the application gives to each program. All of it outlives the program.
struct ApplicationServices {
  FrameLoop& Frames;
  Clock const& Time;
  Orvo::Host& Host;
  Orvo::Lexicon& Lexicon;
  UnitAndResolutionHandler& Units;
  ConfigManager& Config;
  SettingsManager& Settings;
  FeatureService& Features;
  Orvo::Storage& Storage;
  ThreadHelper& Background;
  Orvo::Frame& Frame;
  Orvo::Dialogs& Dialogs;
  IMessageProxy& Messages;
  Orvo::DeviceManager& DeviceManager;
  Orvo::DeviceSuperSystem& DeviceSuperSystem;
  SessionManager& Sessions;
  ProgramHost const& Programs;
  IEncryptionService& Encryption;
  std::function<void()> OpenDeveloperPage;
  CodeScanner ScanCode{};
  // Units that exist for tests only may be used.
  bool IsTestDevicesEnabled = false;
};

}  // namespace Kavrel::Orvo

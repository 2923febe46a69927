#pragma once

#include <functional>

#include "programs/framework/dialogs/CodeScanner.h"

namespace Kavrel::Orvo {

class Clock;
class ConfigManager;
class DeviceManager;
class DeviceSuperSystem;
class Dialogs;
class FeatureService;
class Frame;
class FrameLoop;
class Host;
class IEncryptionService;
class IMessageProxy;
class Lexicon;
class ProgramHost;
class ReportFactory;
class SessionManager;
class SettingsManager;
class Storage;
class ThreadHelper;
class UnitAndResolutionHandler;
struct FileServices;
struct SettingsServices;

// What the application gives to each program. All of it outlives the program. Include the header of each
// service that you use.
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
  ProgramHost& Programs;
  IEncryptionService& Encryption;
  ReportFactory const& Reports;
  FileServices& Files;
  SettingsServices* System;  // for the main menu; null in the tests of other programs
  // Both are empty on a display unit without a camera.
  CodeScanner ScanCode{};
  std::function<void()> StartCamera{};
  // Devices that exist for tests only may be used.
  bool IsTestDevicesEnabled = false;
};

}  // namespace Kavrel::Orvo

#pragma once

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QTemporaryDir>

#include "foundation/AssetsManager.h"
#include "foundation/ThreadHelper.h"
#include "persistence/files/Storage.h"
#include "testing/ScriptedHost.h"
#include "testing/WaitUntil.h"
#include "updates/SoftwareBundleService.h"

namespace Kavrel::Orvo {

// The newer display unit with system version 11, a full battery, an empty disk and a folder as its stick.
class UpdatesFixture : public testing::Test {
 protected:
  struct PackageHost : ScriptedHost {
    std::optional<std::map<QString, QString>> GetPackageInfo(QString const& name) const override {
      if (name != "com.maker.camera") return std::nullopt;
      return std::map<QString, QString>{{"versionCode", "42"}, {"versionName", "1.10"}};
    }
  };

  UpdatesFixture() {
    Log::ResetLog();
    Host.SystemProperties = {{"ro.product.device", "rq17"}, {"ro.amobile.software.version", "V11.0.3"}};
    Host.BatteryAnswer = BatteryCharge{100};
    Host.FreeSpaceAnswer = 3'000'000'000;
  }

  // The loop's time stands still meanwhile.
  void Until(std::function<bool()> const& condition) {
    WaitUntil(condition, "the update service", [this] {
      Frames.Step();
      QCoreApplication::processEvents();
    });
  }
  void Pass(double seconds) {
    Time.Advance(seconds);
    Frames.Step();
    Frames.Step();
  }
  // Sorted.
  QStringList NamesFoundBy(ISoftwarePackageProvider& provider) {
    SoftwareBundleInfos found;
    Routines routines(Frames);
    Routines::Handle const scan = routines.Start(provider.GetSoftwareUpdates(found));
    Until([&] { return !routines.IsRunning(scan); });
    QStringList names;
    for (SoftwareBundleInfo const& bundle : found) names << bundle.Name;
    names.sort();
    return names;
  }

  QTemporaryDir Folder;
  QTemporaryDir Stick;
  ManualClock Time;
  FrameLoop Frames{Time};
  PackageHost Host;
  Lexicon Texts{AssetsManager::Folder() + "/texts", "en-us"};
  UnitAndResolutionHandler Units;
  ConfigManager Config{Folder.path()};
  SettingsManager Settings{Config, Units, Texts};
  Orvo::Storage Storage{Folder.path(), Settings, Host, [this] { return Stick.path(); }};
  ThreadHelper Background{Frames};
  bool IsDeveloperMode = false;
};

}  // namespace Kavrel::Orvo

/*
 * Checks without a window that the settings dialog hands over its switches only when they are
 * applied, that the unit's name is shown, and that a lowered resolution gives one popup while its
 * notifier runs.
 */
#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "gui/dialogs/global/AppSettingsDialogVM.h"
#include "gui/dialogs/global/ResolutionLoweredDialogNotifier.h"
#include "gui/dialogs/global/UnitInfoVM.h"
#include "gui/dialogs/popups/Dialog.h"

namespace Kavrel::Orvo {
namespace {

TEST(AppSettingsDialog, AppliesEverySwitchInOrderAndCloses) {
  QStringList log;
  AppSettingsDialogVM dialog("Flatness", {{"Grid", true}, {"Colours", false}},
                             [&](QString const& key, bool value) { log << key + (value ? " on" : " off"); });
  auto const observer = dialog.CloseRequested.Subscribe([&] { log << "closed"; });
  dialog.Settings.At(1)->SetValue(true);
  EXPECT_EQ(log, QStringList());
  dialog.ApplySettings()->Execute();
  // Grid was not touched but is passed on too, and both calls come before the dialog asks to
  // close.
  EXPECT_EQ(log, QStringList({"Grid on", "Colours on", "closed"}));
}

TEST(Settings, TheUnitIsShownAndALoweredResolutionIsReported) {
  QTemporaryDir const folder;
  ConfigManager config(folder.path());
  UnitAndResolutionHandler units;
  TestLexicon lexicon({{"LowerResolutionEnforcedDialog_Body", "From {0} to {1}"}, {"Unit_mm", "mm"}});
  SettingsManager settings(config, units, lexicon);
  Clock const clock;
  FrameLoop frames{clock};
  PopupStack popups(lexicon, frames);
  UnitInfoVM const info(settings);
  EXPECT_EQ(info.Content(), "mm");

  ResolutionLoweredDialogNotifier notifier(settings, units, popups);
  // Starts at the finer step, 0.001 mm, so that the limit High, 0.01 mm, really lowers it.
  settings.SetCurrentResolution(PredefinedResolutions::Highest);
  notifier.Start();
  settings.EnsureMaxResolution(PredefinedResolutions::High);
  ASSERT_EQ(popups.List().size(), 1u);
  EXPECT_EQ(qobject_cast<Dialog*>(popups.List().front()->Content())->Message(), "From 0.001 mm to 0.01 mm");
  notifier.Stop();
  // After Stop, another limit adds no popup; the one counted is still the first.
  settings.EnsureMaxResolution(PredefinedResolutions::Default);
  EXPECT_EQ(popups.List().size(), 1u);
}

}  // namespace
}  // namespace Kavrel::Orvo

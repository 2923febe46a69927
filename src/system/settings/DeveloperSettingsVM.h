#pragma once

#include "foundation/DevSetting.h"
#include "gui/dialogs/sidebar/SidebarMenuVM.h"

namespace Kavrel::Orvo {

class FeatureService;
struct SettingsServices;

// One labelled switch: a feature or a developer setting. It does not store the value itself.
class FeatureViewModel : public NotifyPropertyChangedBase {
  Q_OBJECT
  FOR_VIEWS
  // The key of its text.
  Q_PROPERTY(QString DisplayName READ DisplayName CONSTANT)
  Q_PROPERTY(bool IsEnabled READ IsEnabled WRITE SetIsEnabled NOTIFY IsEnabledChanged)

 public:
  explicit FeatureViewModel(DevSetting setting) : m_Setting(std::move(setting)) {}

  QString DisplayName() const { return m_Setting.Label; }
  bool IsEnabled() const { return m_Setting.Value(); }
  void SetIsEnabled(bool value);
  Q_SIGNAL void IsEnabledChanged();

 private:
  DevSetting const m_Setting;
};

// The page of the features that are not finished.
class BetaFeatureSettingsViewModel : public SideMenuItemBase {
  Q_OBJECT
  VIEW("Orvo/System/BetaFeatureSettings.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Features READ GetFeatures CONSTANT)

 public:
  explicit BetaFeatureSettingsViewModel(FeatureService& features);

  ObjectListModel<FeatureViewModel> Features;

 private:
  ObjectListModelBase* GetFeatures() { return &Features; }
};

// The page for developers: log level, their switches and the features.
class DeveloperSettingsVM : public SideMenuItemBase {
  Q_OBJECT
  VIEW("Orvo/System/DeveloperSettings.qml")
  NOTIFIED_READONLY(QStringList, LogLevels, "Trace", "Debug", "Info", "Warn")
  // An index of LogLevels; -1 for another level.
  Q_PROPERTY(int LogLevel READ LogLevel WRITE SetLogLevel NOTIFY LogLevelChanged)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* DeveloperSettings READ GetDeveloperSettings CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Features READ GetFeatures CONSTANT)
  COMMAND(OpenDeveloperPageCommand, [this] { m_OpenDeveloperPage(); })

 public:
  explicit DeveloperSettingsVM(SettingsServices const& services);

  int LogLevel() const;
  void SetLogLevel(int index);
  Q_SIGNAL void LogLevelChanged();

  ObjectListModel<FeatureViewModel> DeveloperSettings;
  ObjectListModel<FeatureViewModel> Features;

 private:
  ObjectListModelBase* GetDeveloperSettings() { return &DeveloperSettings; }
  ObjectListModelBase* GetFeatures() { return &Features; }

  std::function<void()> const m_OpenDeveloperPage;
};

}  // namespace Kavrel::Orvo

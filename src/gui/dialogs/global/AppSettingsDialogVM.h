/*
 * Shows a list of switches and hands their states to a callback once the user applies them. The
 * constructor makes one AppSettingVM from each pair of key and initial value, and the view edits
 * only these copies. Apply then passes them on one by one and asks to close, so closing the dialog
 * in another way changes nothing.
 */
#pragma once

#include "gui/framework/ObjectListModel.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// One switch; its text is that of "AppSettingsDialog_" and the key.
class AppSettingVM : public NotifyPropertyChangedBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QString Key MEMBER m_Key CONSTANT)
  NOTIFIED(bool, Value)

 public:
  AppSettingVM(QString key, bool value) : m_Value(value), m_Key(std::move(key)) {}
  QString const& Key() const { return m_Key; }

 private:
  QString const m_Key;
};

// A program's switches. Nothing changes before the user applies them.
class AppSettingsDialogVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Dialogs/AppSettingsDialog.qml")
  Q_PROPERTY(QString DialogTitle MEMBER m_DialogTitle CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Settings READ GetSettings CONSTANT)
  COMMAND(ApplySettings, [this] { Apply(); })

 public:
  using Action = std::function<void(QString const& key, bool value)>;

  AppSettingsDialogVM(QString title, std::vector<std::pair<QString, bool>> const& settings, Action action)
      : m_DialogTitle(std::move(title)), m_Action(std::move(action)) {
    for (auto const& [key, value] : settings) Settings.Add(std::make_unique<AppSettingVM>(key, value));
  }

  ObjectListModel<AppSettingVM> Settings;

 private:
  ObjectListModelBase* GetSettings() { return &Settings; }
  void Apply() {
    // Unchanged switches are reported too. The action must be callable, and if it throws, the
    // dialog is not asked to close.
    for (auto const& setting : Settings) m_Action(setting->Key(), setting->Value());
    RequestClose();
  }

  QString const m_DialogTitle;
  Action m_Action;
};

}  // namespace Kavrel::Orvo

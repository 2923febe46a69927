#pragma once

#include "configuration/SettingsManager.h"
#include "gui/dialogs/sidebar/SidebarMenuVM.h"

namespace Kavrel::Orvo {

// The page on which the date pattern and the 12- or 24-hour clock are chosen.
class DateFormatSettingsVM : public SideMenuItemBase {
  Q_OBJECT
  VIEW("Orvo/System/DateFormatSettings.qml")
  // Each has a `Pattern`, and as `Example` the current date in that pattern.
  NOTIFIED_READONLY(QVariantList, DateFormats)
  Q_PROPERTY(QString SelectedDateFormat READ SelectedDateFormat WRITE SetSelectedDateFormat NOTIFY FormatChanged)
  Q_PROPERTY(bool Is24HourTimeFormat READ Is24HourTimeFormat WRITE SetIs24HourTimeFormat NOTIFY FormatChanged)

 public:
  explicit DateFormatSettingsVM(SettingsManager& settings);

  QString Description() const override { return GetFormattedDate(SelectedDateFormat()); }
  QString SelectedDateFormat() const { return m_Settings.DateFormat(); }
  void SetSelectedDateFormat(QString const& pattern) { m_Settings.SetDateFormat(pattern); }
  bool Is24HourTimeFormat() const { return m_Settings.Is24HourTimeFormat(); }
  void SetIs24HourTimeFormat(bool value) { m_Settings.SetIs24HourTimeFormat(value); }
  // The present date and time.
  static QString GetFormattedDate(QString const& pattern);

  Q_SIGNAL void FormatChanged();

 private:
  SettingsManager& m_Settings;
};

}  // namespace Kavrel::Orvo

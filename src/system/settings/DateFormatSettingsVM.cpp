#include "system/settings/DateFormatSettingsVM.h"

#include <QDateTime>

#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {

DateFormatSettingsVM::DateFormatSettingsVM(SettingsManager& settings)
    : SideMenuItemBase("TimeAndDate", "Icon.Settings.Datetime", "Settings_DateFormat"), m_Settings(settings) {
  for (QString const pattern :
       {"MM/dd/yyyy", "MM-dd-yyyy", "MM.dd.yyyy", "MMddyyyy", "yyyy/MM/dd", "yyyy.MM.dd", "yyyy-MM-dd", "yyyyMMdd"}) {
    m_DateFormats.append(QVariantMap{{"Pattern", pattern}, {"Example", GetFormattedDate(pattern)}});
  }
  connect(&settings, &SettingsManager::DateFormatChanged, this, &DateFormatSettingsVM::FormatChanged);
  connect(&settings, &SettingsManager::Is24HourTimeFormatChanged, this, &DateFormatSettingsVM::FormatChanged);
  connect(&settings, &SettingsManager::DateFormatChanged, this, &DateFormatSettingsVM::RefreshDescription);
}

QString DateFormatSettingsVM::GetFormattedDate(QString const& pattern) {
  return FormatArgument(QDateTime::currentDateTime()).ToText(pattern);
}

}  // namespace Kavrel::Orvo

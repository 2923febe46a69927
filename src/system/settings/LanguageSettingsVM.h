#pragma once

#include "foundation/texts/Lexicon.h"
#include "gui/dialogs/sidebar/SidebarMenuVM.h"

namespace Kavrel::Orvo {

class LanguageListItemVM : public NotifyPropertyChangedBase {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED_READONLY(QString, LanguagePath)
  NOTIFIED_READONLY(QString, NativeName)
  NOTIFIED(bool, IsSelected)

 public:
  explicit LanguageListItemVM(Culture const& culture)
      : m_LanguagePath("./" + culture.LanguageCode.toLower()), m_NativeName(culture.NativeName), CultureInfo(culture) {}

  Culture const CultureInfo;
};

// The language page: the languages of the lexicon, each by its own name.
class LanguageSettingsVM : public SideMenuItemBase {
  Q_OBJECT
  VIEW("Orvo/System/LanguageSettings.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* AvailableLanguages READ GetAvailableLanguages CONSTANT)
  COMMAND(SelectLanguageCommand, [this](QVariant const& row) { SetSelectedLanguage(row.value<LanguageListItemVM*>()); })

 public:
  static constexpr char const* MODULE = "Language";

  explicit LanguageSettingsVM(Lexicon& lexicon);

  QString Description() const override;
  // Null when the language in use is not in the list.
  LanguageListItemVM* SelectedLanguage() const;
  void SetSelectedLanguage(LanguageListItemVM const* language);

  ObjectListModel<LanguageListItemVM> AvailableLanguages;

 private:
  ObjectListModelBase* GetAvailableLanguages() { return &AvailableLanguages; }
  void MarkCurrent();

  Lexicon& m_Lexicon;
  Subscription m_LanguageChanged;
};

}  // namespace Kavrel::Orvo

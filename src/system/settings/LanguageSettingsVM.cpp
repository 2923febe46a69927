#include "system/settings/LanguageSettingsVM.h"

#include "foundation/Log.h"

namespace Kavrel::Orvo {

LanguageSettingsVM::LanguageSettingsVM(Lexicon& lexicon)
    : SideMenuItemBase("Language", "Icon.Settings.Language", "Settings_Language"),
      m_Lexicon(lexicon),
      m_LanguageChanged(lexicon.OnChangeLanguage.Subscribe([this] { MarkCurrent(); })) {
  for (Culture const& culture : lexicon.AvailableLanguages()) {
    AvailableLanguages.Add(std::make_unique<LanguageListItemVM>(culture));
  }
  MarkCurrent();
}

QString LanguageSettingsVM::Description() const {
  LanguageListItemVM const* const language = SelectedLanguage();
  return language ? language->NativeName().toUpper() : QString();
}

LanguageListItemVM* LanguageSettingsVM::SelectedLanguage() const {
  for (auto const& language : AvailableLanguages) {
    if (language->IsSelected()) return language.get();
  }
  return nullptr;
}

void LanguageSettingsVM::SetSelectedLanguage(LanguageListItemVM const* language) {
  if (!language || language->IsSelected()) return;
  m_Lexicon.ChangeLanguage(language->CultureInfo.LanguageCode);
  Log::Info(MODULE, u"User switched language to {0}", language->CultureInfo.LanguageCode);
}

void LanguageSettingsVM::MarkCurrent() {
  for (auto const& language : AvailableLanguages) {
    language->SetIsSelected(language->CultureInfo.LanguageCode == m_Lexicon.CurrentLanguageCode());
  }
  RefreshDescription();
}

}  // namespace Kavrel::Orvo

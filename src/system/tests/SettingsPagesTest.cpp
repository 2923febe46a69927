#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "platform/Files.h"
#include "system/settings/LanguageSettingsVM.h"

namespace Kavrel::Orvo {
namespace {

TEST(LanguageSettingsTest, SwitchesTheLexiconOnlyToAnotherLanguage) {
  QTemporaryDir const folder;
  WriteFile(folder.filePath("de-de.txt"), "Settings = Einstellungen\n");
  WriteFile(folder.filePath("en-us.txt"), "Settings = Settings\n");
  Lexicon lexicon(folder.path(), "en-us");
  int changes = 0;
  Subscription const counting = lexicon.OnChangeLanguage.Subscribe([&] { ++changes; });
  LanguageSettingsVM page(lexicon);
  auto const select = [&](int row) {
    page.SelectLanguageCommand()->Execute(QVariant::fromValue(page.AvailableLanguages.At(row)));
  };

  select(1);
  EXPECT_EQ(changes, 0);
  EXPECT_TRUE(page.Description().contains("ENGLISH"));

  select(0);
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(lexicon["Settings"].toStdString(), "Einstellungen");
  EXPECT_TRUE(page.Description().contains("DEUTSCH"));
  EXPECT_FALSE(page.AvailableLanguages.At(1)->IsSelected());
}

}  // namespace
}  // namespace Kavrel::Orvo

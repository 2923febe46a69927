#pragma once

#include <QHash>
#include <QStringList>
#include <memory>
#include <vector>

#include "foundation/NotifyPropertyChangedBase.h"

namespace Kavrel::Orvo {

// A language that the user can choose.
struct Culture {
  QString LanguageCode;  // such as "en-us"
  QString EnglishName;
  QString NativeName;
};

// Every text that the user reads, by key, in the current language: lexicon["ConfirmDialog_Buttons_Yes"].
// A key without a text shows as "<en-us>Key" and is logged; no other language replaces it.
// Views write qsTrId("ConfirmDialog_Buttons_Yes"), see LexiconTranslator. Lives on the main thread.
class Lexicon : public NotifyPropertyChangedBase {
  Q_OBJECT
  NOTIFIED_READONLY(QString, CurrentLanguageCode)

 public:
  static constexpr char const* MODULE = "Lexicon";

  // The key of the user's choice. The owner of the configuration writes it in OnChangeLanguage and passes it to the
  // constructor at the next start.
  static constexpr char const* LEXICON_CONFIG_TAG = "lexicon.current_language_code";

  // The folder holds one <language code>.txt for each language. Without a stored language, the one of the
  // device is used if it is supported, else "en-us".
  explicit Lexicon(QString const& folder, QString const& storedLanguageCode = {});

  virtual QString operator[](QString const& key) const;
  // Whether there is a text for the key in the current language.
  bool Contains(QString const& key) const { return TextsOf(CurrentLanguageCode()).contains(key); }
  // The text in another language; the current one stays.
  virtual QString GetText(QString const& key, QString const& languageCode) const;

  // In the order of their codes.
  std::vector<Culture> const& AvailableLanguages() const { return m_Languages; }
  void ChangeLanguage(QString const& languageCode);
  void SelectNextLanguage();
  void SelectPreviousLanguage();

  // After each change of the language.
  Event<> OnChangeLanguage;

 protected:
  Lexicon() = default;

 private:
  using Texts = QHash<QString, QString>;

  Texts const& TextsOf(QString const& languageCode) const;
  int CurrentIndex() const;

  QString m_Folder;
  std::vector<Culture> m_Languages;
  mutable QHash<QString, Texts> m_Texts;  // by language code, read on first need
};

// For tests and previews: the given texts; every other key has the same fixed text.
class TestLexicon : public Lexicon {
 public:
  explicit TestLexicon(QHash<QString, QString> texts = {}) : m_Given(std::move(texts)) {}

  QString operator[](QString const& key) const override { return m_Given.value(key, QStringLiteral("mock string")); }
  QString GetText(QString const& key, QString const&) const override { return (*this)[key]; }

 private:
  QHash<QString, QString> m_Given;
};

}  // namespace Kavrel::Orvo

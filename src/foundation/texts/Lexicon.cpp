#include "foundation/texts/Lexicon.h"

#include <QDir>
#include <QFile>
#include <QLocale>
#include <algorithm>

#include "foundation/Log.h"
#include "foundation/texts/TextFile.h"

namespace Kavrel::Orvo {
namespace {

Culture CultureOf(QString const& languageCode) {
  QLocale const locale(QString(languageCode).replace('-', '_'));
  QString const language = QLocale::languageToString(locale.language());
  return {languageCode, language, locale.nativeLanguageName()};
}

// The system's language when there are texts for it, also for another country.
QString DeviceLanguage(std::vector<Culture> const& supported) {
  QString const device = QLocale::system().name().toLower().replace('_', '-');
  for (auto const& wanted : {device, device.section('-', 0, 0)}) {
    for (auto const& culture : supported) {
      if ((culture.LanguageCode + '-').startsWith(wanted + '-')) return culture.LanguageCode;
    }
  }
  return QStringLiteral("en-us");
}

}  // namespace

Lexicon::Lexicon(QString const& folder, QString const& storedLanguageCode) : m_Folder(folder) {
  for (auto const& file : QDir(folder).entryInfoList({"*.txt"}, QDir::Files, QDir::Name)) {
    m_Languages.push_back(CultureOf(file.completeBaseName().toLower()));
  }
  bool const isKnown = std::ranges::count(m_Languages, storedLanguageCode, &Culture::LanguageCode) > 0;
  SetCurrentLanguageCode(isKnown ? storedLanguageCode : DeviceLanguage(m_Languages));
}

QString Lexicon::operator[](QString const& key) const { return GetText(key, CurrentLanguageCode()); }

QString Lexicon::GetText(QString const& key, QString const& languageCode) const {
  auto const& texts = TextsOf(languageCode);
  if (auto const text = texts.find(key); text != texts.end()) return *text;
  Log::Error(MODULE, u"Translation is missing for key: {0}, Language: {1}", key, languageCode);
  return '<' + languageCode + '>' + key;
}

void Lexicon::ChangeLanguage(QString const& languageCode) {
  if (std::ranges::count(m_Languages, languageCode, &Culture::LanguageCode) == 0) {
    Log::Warn(MODULE, u"There are no texts for the language {0}", languageCode);
    return;
  }
  SetCurrentLanguageCode(languageCode);
  OnChangeLanguage();
}

void Lexicon::SelectNextLanguage() {
  if (m_Languages.empty()) return;
  ChangeLanguage(m_Languages[(CurrentIndex() + 1) % m_Languages.size()].LanguageCode);
}

void Lexicon::SelectPreviousLanguage() {
  if (m_Languages.empty()) return;
  int const index = CurrentIndex();
  ChangeLanguage(m_Languages[index > 0 ? index - 1 : m_Languages.size() - 1].LanguageCode);
}

Lexicon::Texts const& Lexicon::TextsOf(QString const& languageCode) const {
  auto known = m_Texts.find(languageCode);
  if (known == m_Texts.end()) {
    Texts texts;
    bool const isSupported = std::ranges::count(m_Languages, languageCode, &Culture::LanguageCode) > 0;
    QFile file(m_Folder + '/' + languageCode + ".txt");
    if (isSupported && file.open(QIODevice::ReadOnly)) {
      auto read = ReadTextFile(file.readAll());
      for (auto const& problem : read.Problems) Log::Warn(MODULE, u"{0}: {1}", file.fileName(), problem);
      texts = std::move(read.Texts);
    } else {
      Log::Error(MODULE, u"No Language files available: {0}", file.fileName());
    }
    known = m_Texts.insert(languageCode, texts);
  }
  return *known;
}

int Lexicon::CurrentIndex() const {
  auto const found = std::ranges::find(m_Languages, CurrentLanguageCode(), &Culture::LanguageCode);
  return found == m_Languages.end() ? -1 : static_cast<int>(found - m_Languages.begin());
}

}  // namespace Kavrel::Orvo

#pragma once

#include <QTranslator>

#include "foundation/texts/Lexicon.h"

namespace Kavrel::Orvo {

// Gives views the texts of the lexicon: qsTrId("ConfirmDialog_Buttons_Yes"). Install it in the application before the
// first view loads, and let the QML engine retranslate in OnChangeLanguage; bindings then follow the language.
class LexiconTranslator : public QTranslator {
 public:
  explicit LexiconTranslator(Lexicon const& lexicon) : m_Lexicon(lexicon) {}

  bool isEmpty() const override { return false; }
  QString translate(char const* context, char const* key, char const*, int) const override {
    // Qt's own texts come with a context; they stay as they are.
    return context && *context ? QString() : m_Lexicon[QString::fromUtf8(key)];
  }

 private:
  Lexicon const& m_Lexicon;
};

}  // namespace Kavrel::Orvo

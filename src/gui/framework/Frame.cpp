#include "gui/framework/Frame.h"

#include <QCoreApplication>

#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {

Frame::Frame(Lexicon& lexicon, UnitAndResolutionHandler& units, FrameLoop& frames)
    : IconGlyphs(Icons::Table()),
      Root(lexicon, frames, ScreenSizes),
      Units(units, lexicon),
      m_Lexicon(lexicon),
      m_Translator(lexicon) {
  QCoreApplication::installTranslator(&m_Translator);
}

void Frame::ProvideTo(QQmlEngine& engine) {
  engine.addImportPath("qrc:/qt/qml");
  Provide(engine, ScreenSizes);
  Provide(engine, IconGlyphs);
  Provide(engine, Elements);
  Provide(engine, Focus);
  Provide(engine, Root);
  Provide(engine, Units);
  m_LanguageChanged = m_Lexicon.OnChangeLanguage.Subscribe([&engine] { engine.retranslate(); });
}

}  // namespace Kavrel::Orvo

#pragma once

#include <QQmlEngine>

#include "foundation/texts/LexiconTranslator.h"
#include "gui/framework/display/UnitText.h"
#include "gui/framework/elements/RootGuiManager.h"
#include "gui/framework/focus/FocusManager.h"
#include "gui/framework/frame/LayoutRootViewModel.h"
#include "gui/framework/look/Icons.h"

namespace Kavrel::Orvo {

// What all views share. The composition root owns it, gives it to the engine before the first view loads, and keeps it
// until the engine is destroyed.
class Frame {
 public:
  Frame(Lexicon& lexicon, UnitAndResolutionHandler& units, FrameLoop& frames);

  void ProvideTo(QQmlEngine& engine);

  Sizes ScreenSizes{nullptr};
  Icons IconGlyphs;
  RootGuiManager Elements{nullptr};
  FocusManager Focus{nullptr};
  LayoutRootViewModel Root;
  UnitText Units;

 private:
  Lexicon& m_Lexicon;
  LexiconTranslator m_Translator;
  Subscription m_LanguageChanged;
};

}  // namespace Kavrel::Orvo

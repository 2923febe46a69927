#pragma once

#include "foundation/texts/Lexicon.h"
#include "foundation/units/UnitAndResolutionHandler.h"

namespace Kavrel::Orvo {

// The label of the user's unit for a quantity and class; it follows the settings and the language.
class LocalizedUnit : public NotifyPropertyChangedBase {
  Q_OBJECT
  NOTIFIED_READONLY(QString, LocalizedString)

 public:
  LocalizedUnit(UnitAndResolutionHandler& units, Lexicon& lexicon, Quantity quantity, Classification classification);

  // As a value name the inch is its mark, 3".
  static QString AsLocalizedString(UnitAndResolutionHandler const& units, Lexicon const& lexicon, Quantity quantity,
                                   Classification classification, bool valueName = false);

 private:
  Subscription m_Units;
  Subscription m_Language;
};

}  // namespace Kavrel::Orvo

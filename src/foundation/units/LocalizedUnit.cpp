/*
 * Keeps a unit label current: one closure picks the unit from the settings, translates its name
 * and stores the text, at construction and again after each settings or language event.
 */
#include "foundation/units/LocalizedUnit.h"

namespace Kavrel::Orvo {

LocalizedUnit::LocalizedUnit(UnitAndResolutionHandler& units, Lexicon& lexicon, Quantity quantity,
                             Classification classification) {
  // The closure holds units and lexicon by reference, so both must live as long as the
  // subscriptions can call it.
  auto const refresh = [this, &units, &lexicon, quantity, classification] {
    SetLocalizedString(AsLocalizedString(units, lexicon, quantity, classification));
  };
  refresh();
  m_Units = units.UnitAndResolutionSettingsUpdated.Subscribe(refresh);
  m_Language = lexicon.OnChangeLanguage.Subscribe(refresh);
}

QString LocalizedUnit::AsLocalizedString(UnitAndResolutionHandler const& units, Lexicon const& lexicon,
                                         Quantity quantity, Classification classification, bool valueName) {
  auto const unit = units.GetDefaultUnit(quantity, classification);
  if (valueName && unit == UnitInch) return QStringLiteral("\"");
  QString const name = unit.ShortName();
  // An empty name and the bare degree sign skip the lexicon; mm is looked up as Unit_mm.
  return name.isEmpty() || name == u"°" ? name : lexicon["Unit_" + name];
}

}  // namespace Kavrel::Orvo

#include "gui/framework/display/UnitText.h"

#include "foundation/Log.h"
#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {

// Returns an empty text when `make` throws.
template <class Make>
static QString OrNothing(Make const& make) {
  try {
    return make();
  } catch (std::exception const& failure) {
    Log::Exception("UnitText", failure);
    return {};
  }
}

UnitText::UnitText(UnitAndResolutionHandler& units, Lexicon& lexicon)
    : m_Units(units),
      m_Lexicon(lexicon),
      m_SettingsChanged(units.UnitAndResolutionSettingsUpdated.Subscribe([this] { Q_EMIT CurrentChanged(); })),
      m_LanguageChanged(lexicon.OnChangeLanguage.Subscribe([this] { Q_EMIT CurrentChanged(); })) {}

UnitText* UnitText::create(QQmlEngine* engine, QJSEngine*) { return Provided<UnitText>(engine); }

QString UnitText::Text(double value, Quantity quantity, Classification classification) const {
  if (quantity == Quantity::Angle && classification == Classification::Small) return Gap(value);
  return OrNothing([&] { return m_Units.ViewString(value, quantity, classification); });
}

QString UnitText::Limit(double limit, Quantity quantity) const {
  return OrNothing([&] { return m_Units.LimitString(limit, quantity); });
}

QString UnitText::Gap(double angle, double referenceLength) const {
  return OrNothing(
      [&] { return m_Units.ConvertSystemToUserGAPDefaultUnitAndResolutionString(angle, referenceLength); });
}

QString UnitText::Unit(Quantity quantity, Classification classification) const {
  return OrNothing([&] { return LocalizedUnit::AsLocalizedString(m_Units, m_Lexicon, quantity, classification); });
}

}  // namespace Kavrel::Orvo

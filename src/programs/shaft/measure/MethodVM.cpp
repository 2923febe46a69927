#include "programs/shaft/measure/MethodVM.h"

#include <array>

#include "foundation/texts/Lexicon.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo::Shaft {
namespace {

struct MethodLook {
  char const* Icon;
  char const* TextKey;
};

MethodLook const& LookOfMethod(MeasurementMethod method) {
  static constexpr std::array<MethodLook, 6> looks{
      {{"Icon.Shaft.Measure.9-12-3", "MeasurementPage_Buttons_9123"},
       {"Icon.Shaft.Measure.Swaylo", "MeasurementPage_Buttons_Swaylo"},
       {"Icon.Shaft.Measure.MultiPoint", "MeasurementPage_Buttons_Multipoint"},
       {"Icon.Shaft.Measure.Sweep", "MeasurementPage_Buttons_Sweep"},
       {"Icon.Shaft.Measure.UncoupledSweep", "MeasurementPage_Buttons_Uncoupled_Sweep"},
       {"Icon.Shaft.Measure.ManualEntry", "MeasurementPage_Buttons_Manual"}}};
  return looks.at(static_cast<std::size_t>(method));
}

}  // namespace

MethodVM::MethodVM(MeasurementMethod method, Lexicon const& texts)
    : Method(method), Text(texts[LookOfMethod(method).TextKey].toUpper()) {}

QString MethodVM::IconOf(MeasurementMethod method) { return LookOfMethod(method).Icon; }

QString MethodVM::Name() const { return EnumName(Method).toLower(); }

}  // namespace Kavrel::Orvo::Shaft

#include "programs/shaft/measure/MethodVM.h"

#include "foundation/texts/Lexicon.h"
#include "platform/EnumName.h"
#include "programs/shaft/model/MethodFacts.h"

namespace Kavrel::Orvo::Shaft {

MethodVM::MethodVM(MeasurementMethod method, Lexicon const& texts)
    : Method(method), Text(texts[FactsOf(method).ButtonText].toUpper()) {}

QString MethodVM::Icon() const { return FactsOf(Method).Icon; }

QString MethodVM::Name() const { return EnumName(Method).toLower(); }

}  // namespace Kavrel::Orvo::Shaft

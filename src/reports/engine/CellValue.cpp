#include "reports/engine/CellValue.h"

#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {

QString CellText(CellValue const& value) {
  if (auto const* text = std::get_if<QString>(&value)) return *text;
  if (auto const* number = std::get_if<double>(&value)) return Format(u"{0}", *number);
  if (auto const* flag = std::get_if<bool>(&value)) return *flag ? QStringLiteral("TRUE") : QStringLiteral("FALSE");
  if (auto const* error = std::get_if<CellError>(&value)) return error->Text;
  return {};
}

}  // namespace Kavrel::Orvo

#include "foundation/DevSetting.h"

#include "foundation/Log.h"

namespace Kavrel::Orvo {

bool DevSetting::Value() const try { return Get(); } catch (std::exception const& exception) {
  Log::Exception("DevSetting", exception);
  return false;
}

void DevSetting::SetValue(bool value) const try { Set(value); } catch (std::exception const& exception) {
  Log::Exception("DevSetting", exception);
}

}  // namespace Kavrel::Orvo

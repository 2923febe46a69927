#include "gui/framework/Frame.h"

#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {

void Frame::ProvideTo(QQmlEngine& engine) {
  engine.addImportPath("qrc:/qt/qml");
  Provide(engine, ScreenSizes);
  Provide(engine, IconGlyphs);
}

}  // namespace Kavrel::Orvo

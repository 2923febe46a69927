#include "app/SystemInfo.h"

#include <QQuickWindow>

#include "foundation/VersionInfo.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo {

QString SystemInfo::Summary(Host const& host) {
  using namespace VersionInfo;
  return QStringList{"System Info:",
                     "Hardware/Platform:",
                     "\tDevice Model: " + host.SystemProperty("ro.product.model"),
                     "\tOS: " + QSysInfo::prettyProductName(),
                     "\tGraphics: " + EnumName(QQuickWindow::graphicsApi()),
                     "Software:",
                     "\tOrvo App Version: " + BundleVersionName() + " (" + BundleVersionCode() + ')',
                     "\tBuild info: " + Branch() + ':' + Commit() + " @ " + VersionInfo::Host(),
                     "\tQt Version: " + UiToolkitVersion()}
      .join('\n');
}

}  // namespace Kavrel::Orvo

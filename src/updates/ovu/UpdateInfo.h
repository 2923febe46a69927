// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include <QStringList>
#include <functional>
#include <optional>

namespace Kavrel::Orvo {

class Host;

// The "info.xml" of an older update file: what the update is, and on which display units it applies.
struct UpdateInfo {
  static constexpr char const* MODULE = "UpdateInfo";

  // Whether the condition is fulfilled. Throws when a value is no number or version, or a file cannot be read.
  using Dependency = std::function<bool(Host const&)>;

  QString Description;
  QString Date;
  QString Version;
  QStringList ChangeLog;
  Dependency Dependencies;  // null without the element

  // Empty for a document of another kind. Throws XmlError or UpdateError.
  static std::optional<UpdateInfo> Parse(QByteArray const& text);
};

}  // namespace Kavrel::Orvo

#include "updates/ovu/UpdateInfo.h"

#include <QFileInfo>

#include "platform/Files.h"
#include "platform/RuntimeDevice.h"
#include "platform/xml/XmlElement.h"
#include "updates/PackageVersion.h"
#include "updates/ovu/PropertyCondition.h"

namespace Kavrel::Orvo {
namespace {

using UpdateCondition = UpdateInfo::Dependency;

UpdateCondition ParseCondition(XmlElement const& element);

QString OptionalAttribute(XmlElement const* element, QStringView name) {
  QString const* const text = element ? element->Attribute(name) : nullptr;
  return text ? *text : QString();
}

QString InnerText(XmlElement const& element) {
  QString text = element.Text;
  for (XmlElement const& child : element.Children) text += InnerText(child);
  return text;
}

QString ContentOfFile(QString const& path) {
  constexpr qint64 Limit = 1 << 20;  // bytes
  // Reading a pipe or a device might never end.
  if (!QFileInfo(path).isFile()) throw FileError(path, "is not a file");
  return QString::fromUtf8(ReadFile(path, Limit)).trimmed();
}

// "And" needs at least one child; "Or" holds without any.
UpdateCondition ParseGroup(XmlElement const& element, bool needsAll) {
  std::vector<UpdateCondition> children;
  for (XmlElement const& child : element.Children) children.push_back(ParseCondition(child));
  return [children = std::move(children), needsAll](Host const& host) {
    auto const holds = [&](UpdateCondition const& child) { return child(host); };
    if (children.empty()) return !needsAll;
    return needsAll ? std::ranges::all_of(children, holds) : std::ranges::any_of(children, holds);
  };
}

UpdateCondition ParsePackageCondition(XmlElement const& element) {
  std::vector<PropertyCondition> properties;
  for (XmlElement const& child : element.Children) {
    if (child.Name != "PackageProperty") throw UpdateError("Only PackageProperty can be in Package");
    properties.emplace_back(child);
  }
  return [name = OptionalAttribute(&element, u"name"), properties](Host const& host) {
    auto const fields = host.GetPackageInfo(name);
    return fields && std::ranges::all_of(properties, [&](PropertyCondition const& property) {
             if (!fields->contains(property.Name)) throw UpdateError("A package has no field " + property.Name);
             return property.IsFulfilledBy(fields->at(property.Name));
           });
  };
}

UpdateCondition ParseProperty(XmlElement const& element, QString (*valueOf)(Host const&, QString const& name)) {
  return [property = PropertyCondition(element), valueOf](Host const& host) {
    return property.IsFulfilledBy(valueOf(host, property.Name));
  };
}

UpdateCondition ParseCondition(XmlElement const& element) {
  QString const& kind = element.Name;
  if (kind == "And" || kind == "Or") return ParseGroup(element, kind == "And");
  if (kind == "True" || kind == "False") return [value = kind == "True"](Host const&) { return value; };
  if (kind == "Not") {
    UpdateCondition inner = element.Children.empty() ? UpdateCondition() : ParseCondition(element.Children.front());
    return [inner = std::move(inner)](Host const& host) { return inner && !inner(host); };
  }
  if (kind == "Exists") {
    return [path = OptionalAttribute(&element, u"path")](Host const&) { return QFileInfo::exists(path); };
  }
  if (kind == "Package") return ParsePackageCondition(element);
  if (kind == "AndroidProperty") {
    return ParseProperty(element, [](Host const& host, QString const& name) { return host.SystemProperty(name); });
  }
  if (kind == "PlatformProperty") {
    return ParseProperty(
        element, [](Host const& host, QString const& name) { return RuntimeDevice(host).PlatformProperty(name); });
  }
  if (kind == "FileContent") {
    return ParseProperty(element, [](Host const&, QString const& path) { return ContentOfFile(path); });
  }
  throw UpdateError("Couldn't parse dependency on node " + kind);
}

}  // namespace

std::optional<UpdateInfo> UpdateInfo::Parse(QByteArray const& text) {
  XmlElement const root = XmlElement::Parse(text);
  if (root.Name != "UpdateInfo") return std::nullopt;
  UpdateInfo info;
  XmlElement const* const description = root.Child(u"Description");
  info.Description = OptionalAttribute(description, u"text");
  if (info.Description.isEmpty()) throw UpdateError("Description must not be null or empty");
  info.Date = OptionalAttribute(description, u"date");
  info.Version = OptionalAttribute(description, u"version");
  if (XmlElement const* const changes = root.Child(u"Changelog")) {
    for (XmlElement const& line : changes->Children) info.ChangeLog << InnerText(line).trimmed();
    if (!changes->Text.trimmed().isEmpty()) info.ChangeLog << changes->Text.trimmed();
  }
  if (XmlElement const* const conditions = root.Child(u"Dependencies"))
    info.Dependencies = ParseGroup(*conditions, true);
  return info;
}

}  // namespace Kavrel::Orvo

#include "updates/bundles/SoftwareBundle.h"

#include "platform/EnumName.h"
#include "platform/xml/XmlElement.h"

namespace Kavrel::Orvo {
namespace {

QString ChildText(XmlElement const& parent, QStringView name) {
  XmlElement const* const child = parent.Child(name);
  return child ? child->Text.trimmed() : QString();
}

QString AttributeText(XmlElement const& element, QStringView name) {
  QString const* const text = element.Attribute(name);
  return text ? *text : QString();
}

SoftwareBundle::Package ReadPackage(XmlElement const& element) {
  SoftwareBundle::Package package{ChildText(element, u"Id"), ChildText(element, u"Version")};
  package.Title = ChildText(element, u"Title");
  package.Location = ChildText(element, u"Location");
  if (element.Child(u"Type")) {
    auto const type = EnumFromName<BundlePackageType>(ChildText(element, u"Type"));
    if (!type) throw UpdateError("Package " + package.Id + " is of an unknown type");
    package.Type = *type;
  }
  if (XmlElement const* const dependencies = element.Child(u"Dependencies")) {
    for (XmlElement const& child : dependencies->Children) {
      if (child.Name != "Dependency") continue;
      package.Dependencies.push_back({AttributeText(child, u"Id"), AttributeText(child, u"Version")});
    }
  }
  return package;
}

}  // namespace

SoftwareBundle SoftwareBundle::LoadRudMetaData(QByteArray const& infoFile) {
  XmlElement const root = XmlElement::Parse(infoFile);
  XmlElement const* const metadata = root.Child(u"Metadata");
  XmlElement const* const packages = root.Child(u"Packages");
  if (root.Name != "FirmwareBundle" || !metadata || !packages) throw UpdateError("Not the info file of a bundle");
  SoftwareBundle bundle;
  bundle.FormatVersion = AttributeText(root, u"version");
  bundle.Id = ChildText(*metadata, u"Id");
  bundle.Version = ChildText(*metadata, u"Version");
  bundle.Title = ChildText(*metadata, u"Title");
  bundle.Description = ChildText(*metadata, u"Description");
  bundle.ReleaseNotes = ChildText(*metadata, u"ReleaseNotes");
  bundle.MinClientVersion = AttributeText(*metadata, u"MinClientVersion");
  for (XmlElement const& child : packages->Children) {
    if (child.Name == "Package") bundle.Packages.push_back(ReadPackage(child));
  }
  return bundle;
}

}  // namespace Kavrel::Orvo
